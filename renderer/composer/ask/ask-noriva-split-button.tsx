import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { Button } from '../../kit/controls/button.tsx';
import { type AskItem, COMPANION_PANE_ID, useAskPill } from '../../kit/detail-head/ask-pane.ts';
import { coachMark } from '../../kit/guide/coach-marks.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { useHandOffChoice } from '../../kit/page/preferences.ts';
import { agentProductName } from '../../kit/threads/agent-names.ts';
import { type RecentThread, useRecentThreads } from '../../kit/threads/recent-threads.ts';
import type { AgentChoice, RecipientPick } from '../../kit/threads/recipients.ts';
import { t } from '../../kit/translator.ts';
import styles from './ask-noriva-split-button.module.css';
import { type HandedChat, HandedChatPills } from './handed-chat-pills.tsx';
import { RecipientMenuBody } from './recipient-menu-body.tsx';

interface AskNorivaSplitButtonProps {
  item?: AskItem;
  choices?: readonly AgentChoice[];
  /** Without them, the recent ones are read. */
  threads?: () => readonly RecentThread[];
  /** The chat that a to-do was handed to: the button then only opens it. */
  chat?: HandedChat;
  /** Whoever is picked from the menu is asked by the main pill from then on, in every window. */
  rememberChoice?: boolean;
  disabledReason?: string;
  onAsk: () => void;
  onPick?: (provider: ConversationProvider) => void;
  onSendTo?: (pick: RecipientPick) => void;
  onWrite?: (agent?: ConversationProvider) => void;
  onRunAgain?: () => void;
}

/** Asks the product AI about an item, with a menu beside it for everybody else who could take it. */
export function AskNorivaSplitButton(props: AskNorivaSplitButtonProps) {
  const { item, choices = [], chat, rememberChoice = true, disabledReason } = props;
  const { onAsk, onPick, onSendTo, onWrite, onRunAgain } = props;
  const linked = useAskPill(item);
  const recent = useRecentThreads(undefined, { enabled: !props.threads && !chat && onSendTo !== undefined });
  const [remembered, remember] = useHandOffChoice();

  const link = { 'aria-expanded': item && linked, 'aria-controls': linked ? COMPANION_PANE_ID : undefined };
  if (chat) return <HandedChatPills chat={chat} link={link} onOpen={onAsk} onRunAgain={onRunAgain} />;

  const agent = rememberChoice
    ? choices.find(({ provider }) => provider === remembered)?.provider
    : undefined;
  const label = agent ? t('ask.agent', { name: agentProductName(agent) }) : t('ask.label');
  const pill = { kind: 'primary', size: 'toolbar', disabled: disabledReason !== undefined } as const;

  function select(pick: RecipientPick) {
    if (onSendTo && (!rememberChoice || pick.kind === 'thread')) return onSendTo(pick);
    if (pick.kind === 'write') return onWrite?.();
    if (rememberChoice && pick.kind !== 'thread') remember(pick.kind === 'agent' ? pick.provider : 'noriva');
    return pick.kind === 'agent' ? onPick?.(pick.provider) : onAsk();
  }

  return (
    <span className={styles.split}>
      <Button
        {...pill}
        {...link}
        {...coachMark('ask')}
        title={disabledReason ?? label}
        onClick={() => (agent ? onPick?.(agent) : onAsk())}
      >
        {agent ? <AgentMark provider={agent} size="xs" /> : <Icon name="noriva" />}
        <span className={styles.words}>{label}</span>
      </Button>
      <Popover
        kind="menu"
        label={t('ask.choose')}
        trigger={({ open, toggle }) => (
          <Button
            {...pill}
            aria-label={t('ask.choose')}
            aria-haspopup="menu"
            aria-expanded={open}
            title={disabledReason ?? t('ask.choose')}
            onClick={toggle}
          >
            <Icon name="chevronDown" />
          </Button>
        )}
      >
        {(close) => (
          <RecipientMenuBody
            choices={choices}
            threads={(props.threads ?? recent)()}
            allowWriteFirst={onWrite !== undefined}
            close={close}
            onSelect={select}
          />
        )}
      </Popover>
    </span>
  );
}
