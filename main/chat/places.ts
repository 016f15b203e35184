export const LOCATION_ACCESS = ['granted', 'denied', 'undetermined', 'unavailable'] as const;
export type LocationAccess = (typeof LOCATION_ACCESS)[number];

export interface PlaceMapRequest {
  sessionId: string;
  eventId: string;
  /** Which of the event's searches. */
  index: number;
  /** Pixels. */
  width: number;
  theme: 'light' | 'dark';
}

export interface PlaceMapImage {
  dataUrl: string;
  latitude: number;
  longitude: number;
  zoom: number;
}
