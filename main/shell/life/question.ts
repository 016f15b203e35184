/**
 * How the core asks before it does something that can't be taken back. The way that leaves everything as it is
 * comes first: it is what Return, Escape and closing the box choose.
 */
import type { Dialog } from 'electron';

export interface Question {
  /** A warning unless it says otherwise. */
  type?: 'info' | 'warning';
  message: string;
  detail: string;
  stay: string;
  proceed: string;
}

/** Answers whether the person chose to proceed. */
export type Ask = (question: Question) => Promise<boolean>;

const STAY = 0;
const PROCEED = 1;

export function createQuestionBox(dialog: Pick<Dialog, 'showMessageBox'>): Ask {
  return async ({ type = 'warning', message, detail, stay, proceed }) => {
    const { response } = await dialog.showMessageBox({
      type,
      message,
      detail,
      buttons: [stay, proceed],
      defaultId: STAY,
      cancelId: STAY,
      // Windows draws ordinary buttons only when it is told to.
      noLink: true,
    });
    return response === PROCEED;
  };
}
