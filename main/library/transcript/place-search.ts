/*
 * Reads the place searches stored in an event's metadata into typed results for a row. `placesOf`
 * goes through the stored list, `parseSearch` checks one search and `parsePlace` one place in it.
 * A place needs an id, a name and a valid coordinate, while its other details are optional and
 * dropped one by one when they don't read. A search without usable places survives only to say
 * that the location was unavailable.
 */
import {
  booleanOf,
  filledText,
  integerOf,
  listOf,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
} from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import { metadataOf } from './event-facts.ts';

const MAX_PLACES = 3;
const TRAVEL_MODES = ['walk', 'drive', 'bicycle'] as const;

export interface Coordinate {
  latitude: number;
  longitude: number;
}

/** Places that the product AI found. The event's id and the index name the search when its map is asked for. */
export interface PlaceSearch {
  eventId: string;
  index: number;
  query: string;
  nearUser: boolean;
  locationUnavailable?: boolean;
  origin?: Coordinate;
  travelMode?: (typeof TRAVEL_MODES)[number];
  places: Place[];
}

export interface Place extends Coordinate {
  id: string;
  name: string;
  rating?: number;
  ratingCount?: number;
  openNow?: boolean;
  nextCloseTime?: string;
  nextOpenTime?: string;
  utcOffsetMinutes?: number;
  travelSeconds?: number;
  travelMeters?: number;
  directionsUri?: string;
}

export function placesOf(event: SessionEvent): PlaceSearch[] {
  // `index` counts stored searches, not kept ones: if the first is dropped, the second still has
  // index 1. Renumbering would make it name another search.
  return listOf(metadataOf(event).places).flatMap(
    (search, index) => parseSearch(search, event.id, index) ?? [],
  );
}

function parseSearch(value: unknown, eventId: string, index: number): PlaceSearch | undefined {
  const search = recordOf(value);
  const query = filledText(search.query);
  if (!query || !Array.isArray(search.places)) return undefined;
  // The cut comes after parsing, so bad entries take no slot: of five places whose first two lack
  // a name, the last three are kept.
  const found = { eventId, index, query, places: readAll(search.places, parsePlace).slice(0, MAX_PLACES) };
  if (found.places.length === 0)
    return search.locationUnavailable === true
      ? { ...found, nearUser: false, locationUnavailable: true }
      : undefined;
  const origin = coordinateOf(search.origin);
  // "Near the user" holds only with a valid origin, whatever the stored flag says.
  return present<PlaceSearch>({
    nearUser: search.nearUser === true && origin !== undefined,
    origin,
    travelMode: oneOf(TRAVEL_MODES, search.travelMode),
    ...found,
  });
}

function parsePlace(value: unknown): Place | undefined {
  const place = recordOf(value);
  const coordinate = coordinateOf(place);
  const id = filledText(place.id);
  const name = filledText(place.name);
  if (!coordinate || !id || !name) return undefined;
  // The offset alone bypasses `amountOf`, because zones west of UTC have negative offsets, such as
  // -300.
  return present<Place>({
    id,
    name,
    rating: amountOf(place.rating),
    ratingCount: amountOf(place.ratingCount),
    openNow: booleanOf(place.openNow),
    nextCloseTime: filledText(place.nextCloseTime),
    nextOpenTime: filledText(place.nextOpenTime),
    utcOffsetMinutes: integerOf(place.utcOffsetMinutes),
    travelSeconds: amountOf(place.travelSeconds),
    travelMeters: amountOf(place.travelMeters),
    directionsUri: filledText(place.directionsUri),
    ...coordinate,
  });
}

function coordinateOf(value: unknown): Coordinate | undefined {
  const { latitude, longitude } = recordOf(value);
  if (typeof latitude !== 'number' || typeof longitude !== 'number') return undefined;
  // The limits themselves are valid, and NaN fails both comparisons.
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 ? { latitude, longitude } : undefined;
}

function amountOf(value: unknown): number | undefined {
  const amount = numberOf(value);
  // Zero is kept; only negative amounts are dropped.
  return amount !== undefined && amount >= 0 ? amount : undefined;
}
