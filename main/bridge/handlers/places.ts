import { placeMapRequest } from '../checks/frames.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Places = typeof IpcInvoke.places;

export interface PlacesDeps {
  places: ServiceOf<Places>;
}

export function placesHandlers({ places }: PlacesDeps): Handlers<Places> {
  return {
    map: handle((map) => places.map(placeMapRequest(map))),
    locationAccess: handle(() => places.locationAccess()),
    turnOnLocation: handle(() => places.turnOnLocation()),
  };
}
