/** The records that the panel's page sends, read as anything from outside is. */
import { integerOf, isFiniteNumber, oneOf, recordOf } from '../../base/values/stored-values.ts';
import { askFiles } from '../../meetings/helper/helper-messages.ts';
import { MAX_CARD, type Size } from './panel-geometry.ts';
import { MAX_NOTES, MAX_QUESTION, type MeetingAction, type PanelTooltip } from './panel-messages.ts';

const MAX_ID = 100;
const MAX_LINE_ID = 200;
const MAX_DEVICE_ID = 400;

/** A new record, with the fields of its type and no others. */
export function meetingAction(value: unknown): MeetingAction | undefined {
  const { type, meetingId, ...fields } = recordOf(value);
  const { microphone, lineId, text, always, requestId, question } = fields;
  // Each type needs it, so it is checked once for all of them.
  if (!isText(meetingId, MAX_ID)) return undefined;
  switch (type) {
    case 'useLiveText':
    case 'dismissLanguageHint':
    case 'askOpen':
    case 'discard':
      return { type, meetingId };
    case 'microphone':
      // null is a choice of its own and passes; a missing field doesn't.
      return microphone === null || isText(microphone, MAX_DEVICE_ID)
        ? { type, meetingId, microphone }
        : undefined;
    case 'meetingAudio': {
      const meetingAudio = oneOf(['all', 'app'], fields.meetingAudio);
      return meetingAudio && { type, meetingId, meetingAudio };
    }
    case 'addToNotes':
      return isText(lineId, MAX_LINE_ID) ? { type, meetingId, lineId } : undefined;
    case 'notesEdit': {
      const baseRev = integerOf(fields.baseRev);
      // Compared with undefined, since a baseRev of 0 is falsy and yet valid.
      return baseRev !== undefined && isText(text, MAX_NOTES)
        ? { type, meetingId, baseRev, text }
        : undefined;
    }
    case 'useAfterMeeting':
      return typeof always === 'boolean' ? { type, meetingId, always } : undefined;
    case 'askAddToNotes':
      return isText(requestId, MAX_ID) ? { type, meetingId, requestId } : undefined;
    case 'ask': {
      const files = askFiles(fields.files);
      // The question is measured as it came, before trimming, so spaces count towards the limit.
      if (!files || !isText(requestId, MAX_ID) || !isText(question, MAX_QUESTION)) return undefined;
      const asked = question.trim();
      // "  hi " is asked as "hi". Blanks alone become an empty question, which passes only with at
      // least one file.
      return asked || files.length > 0 ? { type, meetingId, requestId, question: asked, files } : undefined;
    }
  }
}

function isText(value: unknown, most: number): value is string {
  // An empty text passes, so an edit may leave the notes empty. Length counts UTF-16 units, so
  // many an emoji takes two.
  return typeof value === 'string' && value.length <= most;
}

export function isPanelTooltip(value: unknown): value is PanelTooltip {
  // The defaults stand in for missing fields only: a line of null is no string and is refused, as
  // is a missing title.
  const { title, line = '', inProgress = false, reconnecting = false } = recordOf(value);
  return (
    [title, line].every((text) => typeof text === 'string') &&
    [inProgress, reconnecting].every((flag) => typeof flag === 'boolean')
  );
}

/** In whole pixels. */
export function cardSize(width: unknown, height: unknown): Size | undefined {
  if (!isLength(width, MAX_CARD.width) || !isLength(height, MAX_CARD.height)) return undefined;
  // Rounded up, so that a card 300.2 wide gets 301 and isn't cut off at its edge.
  return { width: Math.ceil(width), height: Math.ceil(height) };
}

function isLength(value: unknown, most: number): value is number {
  // Zero is refused too, so a card that has no size yet can't shrink its window to nothing.
  return isFiniteNumber(value) && value > 0 && value <= most;
}
