import { recordOf } from '../../base/values/stored-values.ts';
import type { PlaceMapRequest } from '../../chat/places.ts';
import { fail, uuid, wholeNumber } from '../checks/values.ts';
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

function placeMapRequest(value: unknown): PlaceMapRequest {
  const { index, width, theme, sessionId, eventId } = recordOf(value);
  const name = 'map request';
  const picture = { index: wholeNumber(index, 0, name, 31), width: wholeNumber(width, 1, name, 4096) };
  if (theme !== 'light' && theme !== 'dark') return fail(name);
  return { sessionId: uuid(sessionId), eventId: uuid(eventId), ...picture, theme };
}
