/*
 * Offers a menu of agents and recent threads, and hands over the selected items with whoever was
 * picked. SendToMenuButton only looks whether the context supplies recipients. SendToMenu then
 * gathers the choices and threads, shows MenuBody in a popover, and at a pick reads the items,
 * calls onSent and last targets.
 */
import { useContext } from 'react';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import { Icon } from '../icons/icon.tsx';
import { Popover } from '../layers/popover.tsx';
import { useAgentsStatus } from '../status/agents.ts';
import { useExperiments } from '../status/experiments.ts';
import { type RecentThread, useRecentThreads } from '../threads/recent-threads.ts';
import {
  type AgentChoice,
  type RecipientPick,
  type Recipients,
  RecipientsContext,
} from '../threads/recipients.ts';
import { t } from '../translator.ts';
import { BarButton } from './selection-bar.tsx';

export interface SentItem extends ItemReference {
  title: string;
}

interface SendToMenuButtonProps {
  /**
   * Called at the pick, not while drawing, so the items are those selected at that moment.
   */
  items: () => SentItem[];
  targets: (items: SentItem[], pick: RecipientPick) => void;
  /** Somebody was picked: the selection has served its purpose. */
  onSent: () => void;
  allowWriteFirst?: boolean;
  /**
   * Replaces the choices worked out from experiments and agents, and isn't filtered by provider.
   * An empty array counts as given.
   */
  choices?: readonly AgentChoice[];
  /**
   * Replaces the recent threads, whose own hook is then disabled.
   */
  threads?: () => readonly RecentThread[];
}

/** Sends the selected items to the product AI, an agent or a recent thread. */
export function SendToMenuButton(props: SendToMenuButtonProps) {
  const recipients = useContext(RecipientsContext);
  // Without recipients in the context nothing is drawn, and the hooks of SendToMenu don't run.
  return recipients && <SendToMenu {...props} {...recipients} />;
}

function SendToMenu(props: SendToMenuButtonProps & Recipients) {
  const { items, targets, onSent, allowWriteFirst, MenuBody, askChoices } = props;
  const experiments = useExperiments();
  const agents = useAgentsStatus();
  const recent = useRecentThreads(undefined, { enabled: !props.threads });
  const choices =
    props.choices ?? askChoices(experiments, agents).filter(({ provider }) => provider !== 'tovra');
  const label = t('list.send-to');

  function send(pick: RecipientPick) {
    // Read before the selection is cleared.
    const sent = items();
    onSent();
    targets(sent, pick);
  }

  return (
    <Popover
      kind="menu"
      above
      label={label}
      trigger={({ open, toggle }) => (
        <BarButton label={label} pressed={open} onClick={toggle}>
          <Icon name="chevronDown" />
        </BarButton>
      )}
    >
      {(close) => (
        <MenuBody
          choices={choices}
          threads={(props.threads ?? recent)()}
          allowWriteFirst={allowWriteFirst}
          close={close}
          onSelect={send}
        />
      )}
    </Popover>
  );
}
