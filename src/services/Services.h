#pragma once

namespace merivo {

/// Before the first scene: hangs the services on its load, so that they are there for whatever it holds.
void AddServices();

}
