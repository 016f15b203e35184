/** A card that goes by itself waits while the pointer is on it. */
import type { PanelAction, PanelState } from '../../../main/live/panel/panel-messages.ts';

export function holdsOf(state: PanelState): { hold: PanelAction; release: PanelAction } | undefined {
  switch (state.kind) {
    case 'prompt':
      return state.mode === 'ask' ? { hold: 'holdPrompt', release: 'releasePrompt' } : undefined;
    case 'mistake':
      return { hold: 'holdMistake', release: 'releaseMistake' };
    case 'meeting':
      return state.otherCall && { hold: 'holdOtherCall', release: 'releaseOtherCall' };
    case 'ending':
      return { hold: 'holdEnding', release: 'releaseEnding' };
  }
}

/** A card has come under a pointer that lay there already. */
export function holdsAnew(last: PanelState, state: PanelState): boolean {
  if (last.kind === 'meeting' && state.kind === 'meeting')
    return last.otherCall?.app !== state.otherCall?.app;
  return last.kind !== state.kind || state.kind === 'prompt';
}
