/** The buttons at the head of a session's own page that open its menu. */
import { type ReactNode, useRef } from 'react';
import type { RecordingDetail } from '../../../main/library/records/session-detail.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { ShareButton } from '../../kit/detail-head/share-button.tsx';
import { below } from '../../kit/menus/use-menu.ts';
import type { SessionNames } from '../../kit/sessions/session-names.ts';
import { t } from '../../kit/translator.ts';
import { ShareLinkPopover } from '../sharing/share-link-popover.tsx';
import type { ShareLinkControls } from '../sharing/use-share-link.ts';
import styles from './session-actions.module.css';
import { detailFacts } from './session-facts.ts';
import { MORE_GROUPS, SHARE_GROUP } from './session-menu.ts';
import type { SessionCommands } from './use-session-commands.tsx';

export interface SessionActionsProps {
  /** With the tags and the pin of its row. */
  detail: RecordingDetail;
  names: SessionNames;
  commands: SessionCommands;
  /** None where sessions have no links. */
  share?: ShareLinkControls;
  /** The speaker whose lines alone are shown. */
  only?: number;
}

export function ShareSession(props: SessionActionsProps) {
  const { share } = props;
  const { place, showBelow } = useMenuBelow(props, SHARE_GROUP);
  const button = place(<ShareButton onClick={showBelow} />);
  return share ? <ShareLinkPopover share={share}>{button}</ShareLinkPopover> : button;
}

export function MoreOfSession(props: SessionActionsProps) {
  const { place, showBelow } = useMenuBelow(props, MORE_GROUPS);
  return place(
    <IconButton icon="menuDots" label={t('session-actions.more')} opens="menu" onClick={showBelow} />,
  );
}

function useMenuBelow(
  { detail, names, commands, share, only }: SessionActionsProps,
  groups: typeof MORE_GROUPS,
) {
  const anchor = useRef<HTMLSpanElement>(null);
  return {
    place: (button: ReactNode) => (
      <span ref={anchor} className={styles.anchor}>
        {button}
      </span>
    ),
    showBelow() {
      const request = {
        groups,
        at: anchor.current ? below(anchor.current) : undefined,
        detail,
        names,
        canAsk: false,
        share,
        only,
      };
      commands.show([detail.session], detailFacts(detail), request);
    },
  };
}
