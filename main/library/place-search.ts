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
  travelMode?: 'walk' | 'drive' | 'bicycle';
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
