/** How an item that is no conversation is left, wherever it stands. */
import type { Back } from '../../kit/detail-head/way-back.ts';
import { backTo } from '../../kit/detail-head/way-back.ts';
import { t } from '../../kit/translator.ts';
import type { Side } from '../actions/tab-actions.ts';
import { besideKey, type DetailTarget } from '../navigation/beside-target.ts';
import type { Place } from './place.ts';
import { placeName } from './place-names.tsx';

export interface DetailEdge {
  side: Side;
  inTab: boolean;
  /** For when its work is done. */
  close: () => void;
  /** Its own button: a tab has the panel's, and alone in the middle it has the way back. */
  onClose?: () => void;
  back?: Back;
}

export interface DetailPlace {
  place: Place;
  target: DetailTarget;
  side: Side;
  inTab?: boolean;
}

export function edgeOf({ place, target, side, inTab = false }: DetailPlace): DetailEdge {
  const { navigation, actions, lists } = place;
  if (inTab) return { side, inTab, close: () => actions.closeTab(besideKey(target)) };
  if (side === 'right') {
    return { side, inTab, close: actions.closeCompanion, onClose: actions.closeCompanion };
  }
  const origin = navigation.back.at(-1);
  const back = origin && backTo(placeName(origin.view, lists) ?? t('app.back'), actions.back);
  return { side, inTab, close: actions.back, back };
}
