import type { LocationAccess, PlaceMapImage, PlaceMapRequest } from '../../chat/places.ts';
import { request } from './operation.ts';

export const places = {
  map: request<(map: PlaceMapRequest) => PlaceMapImage | null>(1),
  locationAccess: request<() => LocationAccess>(0),
  turnOnLocation: request<() => LocationAccess>(0),
};
