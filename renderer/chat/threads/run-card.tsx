import { type ReactNode, use } from 'react';
import { dotted } from '../../../main/base/values/text.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { WorkCard as Run } from '../../../main/library/transcript/work-card.ts';
import { runCardId } from '../../conversation/card-anchors.ts';
import { Author } from '../../conversation/messages/author.tsx';
import { AskPaneContext, sameItem } from '../../kit/detail-head/ask-pane.ts';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { SelfAvatar } from '../../kit/marks/self-avatar.tsx';
import { runItemOf } from '../../kit/references/run-item.ts';
import { t } from '../../kit/translator.ts';
import { ProposalCard } from '../../work/proposals/proposal-card.tsx';
import { RunPointCard } from '../cards/work/run-point-card.tsx';
import { WorkCard } from '../cards/work/work-card.tsx';
import { pointLine } from '../cards/work/work-lines.ts';
import type { CardSetting } from './card-setting.ts';
import { HandOffActions } from './hand-off-actions.tsx';
import styles from './handoffs.module.css';
import { outcomeOf, wasPickedUp } from './run-rules.ts';
import { ThreadCard } from './thread-card.tsx';

interface RunProps {
  card: Run;
  setting: CardSetting;
}

/** News of work that runs elsewhere: a to-do, an automation, or what was proposed after a meeting. */
export function RunCard(props: RunProps & { sentTo: ReadonlySet<string>; header?: ReactNode }) {
  const { card, setting, sentTo, header } = props;
  if (card.kind !== 'proposal')
    return card.agent ? (
      <AgentRun card={card} provider={card.agent} setting={setting} />
    ) : (
      <OwnRun {...props} />
    );

  const { onOpenProposal, onOpenTodoChat } = setting.actions;
  return (
    <ProposalCard
      card={card}
      anchor={runCardId(card)}
      conversations={setting.threads}
      sent={sentTo}
      header={header}
      openProposalId={setting.openProposalId}
      onOpenProposal={onOpenProposal && ((proposal) => onOpenProposal({ proposal }))}
      onOpenChat={onOpenTodoChat}
    />
  );
}

function OwnRun({ card, setting }: RunProps) {
  const pane = use(AskPaneContext);
  const { onOpenRun, onOpenTodo, closeBeside } = setting.actions;
  const isPickedUp = wasPickedUp(card, setting.chats);
  const todoId = card.kind === 'todo' ? card.inboxItemId : undefined;
  return (
    <div className={styles.run}>
      <Author
        avatar={isPickedUp ? <AgentMark provider="noriva" size="sm" /> : <SelfAvatar />}
        name={isPickedUp ? 'Noriva' : t('chat.you')}
        timestamp={card.at}
      >
        {card.kind !== 'automation' && (
          <span className={styles.tag}>{t(isPickedUp ? 'work.picked-up' : 'work.handed-to-noriva')}</span>
        )}
      </Author>
      <RunPointCard
        card={card}
        anchor={runCardId(card)}
        linked={sameItem(pane?.about, runItemOf(card))}
        openTodo={todoId && onOpenTodo ? () => onOpenTodo(todoId) : undefined}
        onOpen={() => onOpenRun?.(card)}
        onClose={closeBeside}
      />
    </div>
  );
}

function AgentRun({ card, provider, setting }: RunProps & { provider: NonNullable<Run['agent']> }) {
  const { runSessionId: sessionId, title, inboxItemId: todoId } = card;
  const { onHandOff, openBeside, closeBeside } = setting.actions;
  const anchor = runCardId(card);
  const name = providerName(provider);

  if (card.point !== 'handed_off') {
    const goesOn = card.point === 'needs_you' || card.point === 'news';
    return (
      <WorkCard
        conversation={{
          sessionId,
          provider,
          title,
          running: false,
          outcome: outcomeOf(card),
          preview: card.summary,
        }}
        line={goesOn ? pointLine(card) : undefined}
        source={dotted(name, t('todos.todo'))}
        anchor={anchor}
        linked={setting.linked === anchor}
        onOpen={() => openBeside(sessionId, anchor)}
        onClose={closeBeside}
      />
    );
  }
  const conversation = setting.threadOf.get(sessionId);
  return (
    <ThreadCard
      thread={{ sessionId, provider, title }}
      anchor={anchor}
      source={t('chat.gave-todo', { name })}
      actions={todoId && <HandOffActions {...{ conversation, provider, todoId, onHandOff }} />}
      setting={setting}
    />
  );
}
