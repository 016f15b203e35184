/*
 * Builds the Google Maps addresses for a whole search and for the way to one place. Query and
 * place id pass through the same encoding, and a search is centred on a point only when it was
 * made near the user.
 */
import type { Coordinate, Place, PlaceSearch } from '../../../../main/library/transcript/place-search.ts';

const MAPS = 'https://www.google.com/maps';
const SEARCH_ZOOM = 15;
const GOOGLE_TRAVEL_MODE = { walk: 'walking', drive: 'driving', bicycle: 'bicycling' };

export function userPosition({ nearUser, origin }: PlaceSearch): Coordinate | undefined {
  // An origin alone doesn't count: without nearUser the search link carries no coordinates.
  return nearUser ? origin : undefined;
}

export function searchUrl(search: PlaceSearch): string {
  const query = encoded(search.query);
  const user = userPosition(search);
  if (!user) return `${MAPS}/search/?api=1&query=${query}`;
  return `${MAPS}/search/${query}/@${user.latitude},${user.longitude},${SEARCH_ZOOM}z`;
}

/** The back end's own link may be anything: the core opens only https. */
export function directionsUrl(place: Place, mode: PlaceSearch['travelMode'] = 'walk'): string {
  const destination = `destination=${place.latitude},${place.longitude}&destination_place_id=${encoded(place.id)}`;
  return place.directionsUri ?? `${MAPS}/dir/?api=1&${destination}&travelmode=${GOOGLE_TRAVEL_MODE[mode]}`;
}

/** Half a character can't be encoded. */
function encoded(text: string): string {
  return encodeURIComponent(text.replace(/\p{Surrogate}/gu, ''));
}
