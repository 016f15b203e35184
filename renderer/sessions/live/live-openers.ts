import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { SessionOpeners } from '../detail/session-openers.ts';

/** What the view of a live meeting asks of the window around it. */
export interface LiveMeetingOpeners extends Pick<SessionOpeners, 'onAsk' | 'onSendTo'> {
  onAskQuestion?: (item: AskItem, question: string) => void;
  onOpenSettings?: (page: string) => void;
}
