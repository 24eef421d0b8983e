#!/bin/bash
# Makes the video of the fish counter from its pictures: ../../product/content/Videos/fish_counter.mp4
cd "$(dirname "$0")"
for picture in fishmonger salmon c_fish; do
  inputs+=(-i $picture.jpg)
done
view="scale=2016:1152:force_original_aspect_ratio=increase,crop=2016:1152,zoompan=z='1+on/900':x='(iw-iw/zoom)/2':y='(ih-ih/zoom)/2':d=100:s=504x288:fps=25,format=yuv420p,settb=1/25"
ffmpeg -v error -y "${inputs[@]}" -i ../../product/content/Sounds/ambience-busy.ogg -filter_complex "
  [0]$view[a];[1]$view[b];[2]$view[c];
  [a][b]xfade=duration=0.8:offset=3.2[ab];[ab][c]xfade=duration=0.8:offset=6.4[v];[3]afade=d=0.5,afade=out:st=9.4:d=1[a3]" \
  -map "[v]" -map "[a3]" -t 10.4 -c:v libx264 -crf 27 -preset veryslow -c:a aac -b:a 32k -movflags +faststart ../../product/content/Videos/fish_counter.mp4
