/** Pictures and files that the core draws for a page. */
import type { FrameRequest, HtmlSource, Rectangle } from '../../agents/html-frame.ts';
import type { PlaceMapRequest } from '../../chat/places.ts';
import { present, recordOf, type StoredRecord } from '../../conversation/values/stored-values.ts';
import { MAX_COORDINATE } from '../limits.ts';
import { isFiniteNumber } from '../window-records.ts';
import { outputIdOf } from './agents.ts';
import { boundedString, fail, optional, record, uuid, wholeNumber } from './values.ts';

/**
 * With `bounds: null` the request ends early: `contentBounds` and `covered` aren't read, so
 * whatever they hold can't fail it. Otherwise the bounds are checked and rounded first, because
 * the content is measured against the rounded result.
 */
export function frameRequest(value: unknown): FrameRequest {
  const request = record(value, 'frame');
  const source = htmlSource(request.source);
  const frameId = optional(request.frameId, (id) => boundedString(id, 64, 'frame'));
  if (request.bounds === null) return present<FrameRequest>({ source, frameId, bounds: null });
  const bounds = rectangle(request.bounds, size);
  const contentBounds = optional(request.contentBounds, (content) =>
    reaching(rectangle(content, offset), bounds),
  );
  // Only a literal `true` counts. `false`, 1 or 'yes' are taken as not given instead of failing.
  const covered = request.covered === true ? true : undefined;
  return present<FrameRequest>({ source, frameId, bounds, contentBounds, covered });
}

function htmlSource(value: unknown): HtmlSource {
  const source = record(value, 'frame');
  if (source.kind === 'file') return { kind: source.kind, fileId: uuid(source.fileId) };
  if (source.kind !== 'output') return fail('frame');
  return { kind: source.kind, sessionId: uuid(source.sessionId), outputId: outputIdOf(source.outputId) };
}

/**
 * `corner` decides where the rectangle may start: `size` for the bounds, at zero or more; `offset`
 * for the content, at zero or less. Width and height go through `size` either way.
 */
function rectangle(value: unknown, corner: (value: unknown) => number): Rectangle {
  const { x, y, width, height }: StoredRecord = record(value, 'frame');
  return { x: corner(x), y: corner(y), width: size(width), height: size(height) };
}

function size(value: unknown): number {
  return isFiniteNumber(value) && value >= 0 && value <= MAX_COORDINATE ? Math.round(value) : fail('frame');
}

/** Content begins at or before the part in view. Halves round away from it, so that no edge of it shows. */
function offset(value: unknown): number {
  // -2.5 becomes 0 - 3 = -3, where rounding it directly would give -2. Subtracting from 0 also
  // turns an input of 0 into plain 0, not -0.
  return isFiniteNumber(value) && value <= 0 && value >= -MAX_COORDINATE
    ? 0 - Math.round(-value)
    : fail('frame');
}

/**
 * The content's corner counts from the corner of the bounds. At x -100 and bounds 400 wide, the
 * content must be at least 500 wide: -100 + 500 = 400.
 */
function reaching(content: Rectangle, bounds: Rectangle): Rectangle {
  const isWide = content.x + content.width >= bounds.width;
  return isWide && content.y + content.height >= bounds.height ? content : fail('frame');
}

export function placeMapRequest(value: unknown): PlaceMapRequest {
  const { index, width, theme, sessionId, eventId } = recordOf(value);
  const name = 'map request';
  // Both ends of each range are included: 0 to 31 and 1 to 4096.
  const picture = { index: wholeNumber(index, 0, name, 31), width: wholeNumber(width, 1, name, 4096) };
  if (theme !== 'light' && theme !== 'dark') return fail(name);
  return { sessionId: uuid(sessionId), eventId: uuid(eventId), ...picture, theme };
}
