/*
 * Turns the facts about a place into the short texts on its row: rating and opening hours on one
 * side, travel time and distance on the other. Any fact may be missing, and its part is then left
 * out.
 */
import { instantOf } from '../../../../main/base/values/instants.ts';
import type { Place, PlaceSearch } from '../../../../main/library/transcript/place-search.ts';
import { language, t } from '../../../kit/translator.ts';

export interface DetailSegment {
  text: string;
  tone?: 'open' | 'closed';
}

const MINUTE_MS = 60_000;

export function detailSegments(place: Place, now = Date.now()): DetailSegment[] {
  const rating = ratingText(place);
  const segments: DetailSegment[] = rating ? [{ text: rating }] : [];
  // When it isn't known whether the place is open, its next times go unused too.
  if (place.openNow === undefined) return segments;
  const tone = place.openNow ? 'open' : 'closed';
  segments.push({ text: t(`noriva-ai.places.${tone}`), tone });
  const time = whenText(
    place.openNow ? place.nextCloseTime : place.nextOpenTime,
    now,
    place.utcOffsetMinutes,
  );
  if (time) segments.push({ text: t(`noriva-ai.places.${place.openNow ? 'closes' : 'opens'}`, { time }) });
  return segments;
}

export function ratingText({ rating, ratingCount }: Pick<Place, 'rating' | 'ratingCount'>): string {
  // Compared with undefined because 0 is a real value: a count of 0 reads "(0)".
  const stars = rating === undefined ? [] : [`★ ${rating.toFixed(1)}`];
  const count = ratingCount === undefined ? [] : [`(${ratingCount.toLocaleString(language)})`];
  return [...stars, ...count].join(' ');
}

/** A time on the place's own clock where its offset is known, with the weekday when that isn't today there. */
export function whenText(time: string | undefined, now: number, offsetMinutes?: number): string | undefined {
  // The instant is moved by the offset and then printed as if in UTC, which gives the place's
  // clock: 13:30 UTC with 540 minutes reads 22:30. Without an offset nothing is moved and the
  // computer's own time zone is used.
  const shift = (offsetMinutes ?? 0) * MINUTE_MS;
  const then = new Date((instantOf(time) ?? Number.NaN) + shift);
  // Catches a time that couldn't be read and an offset that pushes the date out of range.
  // Formatting an invalid date would put "Invalid Date" on the row.
  if (Number.isNaN(then.getTime())) return undefined;
  const timeZone = offsetMinutes === undefined ? undefined : 'UTC';
  const dayOf = (date: Date) => date.toLocaleDateString(language, { timeZone });
  // Both days are taken on the same clock, or a place far away would get a weekday on the wrong
  // evenings.
  const weekday = dayOf(then) === dayOf(new Date(now + shift)) ? undefined : 'short';
  return then.toLocaleString(language, { timeZone, weekday, hour: 'numeric', minute: '2-digit' });
}

export function travelText(
  { travelSeconds, travelMeters }: Pick<Place, 'travelSeconds' | 'travelMeters'>,
  mode: PlaceSearch['travelMode'],
): string | undefined {
  // Without a mode a known distance is dropped as well.
  if (!mode) return undefined;
  const parts: string[] = [];
  if (travelSeconds !== undefined)
    parts.push(t(`noriva-ai.places.${mode}`, { minutes: Math.max(1, Math.ceil(travelSeconds / 60)) }));
  if (travelMeters !== undefined) parts.push(distanceText(travelMeters));
  return parts.join(' · ') || undefined;
}

export function distanceText(meters: number): string {
  // The unit is chosen before rounding, so 999.6 reads "1000 m". From 1000 on there is one
  // decimal: 1250 / 100 is 12.5, rounds to 13 and reads "1.3 km".
  return meters < 1000 ? `${Math.round(meters)} m` : `${Math.round(meters / 100) / 10} km`;
}
