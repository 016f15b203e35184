/** A plan of one step: a draft addressed to its agent and, once sent, a line that says how far it is. */
import { useState } from 'react';
import { askCardId, planCardId } from '../../../conversation/card-anchors.ts';
import { CardRow } from '../../../conversation/cards/card-row.tsx';
import { DraftFoot } from '../../../conversation/cards/draft-foot.tsx';
import { DraftRow } from '../../../conversation/cards/draft-row.tsx';
import { FoldLine } from '../../../conversation/cards/fold-line.tsx';
import { CardRows } from '../../../conversation/cards/row-frame.tsx';
import { ToChip } from '../../../conversation/cards/to-chip.tsx';
import { PlusChips } from '../../../conversation/messages/sent/plus-chips.tsx';
import { Card } from '../../../kit/cards/card.tsx';
import { useNow } from '../../../kit/page/use-now.ts';
import { t } from '../../../kit/translator.ts';
import { StepAgent, StepBrief, StepModel } from '../choices/step-choices.tsx';
import type { PlanView, UnsentPlanView } from '../plan-view.ts';
import { draftRows, isSent, liveRowOf, type PlanRow } from '../rules/plan-rows.ts';
import { stepName, withAgent } from '../rules/step-agents.ts';
import { stepState, stepWith } from '../rules/step-state.ts';
import { foldPart, stateText, withElapsed } from '../rules/step-words.ts';
import { type PlanDraftState, usePlanDraft } from '../use-plan-draft.ts';
import styles from './plan-draft.module.css';
import { stepOpener } from './show-step-message.ts';

export function PlanDraft({ sentTo, onUnsaved, ...view }: UnsentPlanView & { sentTo: ReadonlySet<string> }) {
  const { card, plan } = view;
  const draft = usePlanDraft(card.planId, plan, onUnsaved);
  const [row] = draftRows(card, draft.picks);
  if (!row) return null;
  if (!isSent(plan)) return <Unsent {...view} row={row} draft={draft} />;
  // The chat's own message to that conversation says the same.
  if (sentTo.has(plan?.steps[0]?.conversationId ?? '')) return null;
  return <Sent {...view} row={row} />;
}

function Unsent({ card, ...choice }: PlanView & { row: PlanRow; draft: PlanDraftState }) {
  const { plan, agents, draft, row } = choice;
  const { provider, agent, text, todo, sources } = row.step;
  return (
    <Card
      id={card.ask ? askCardId(card.planId) : planCardId(card.planId)}
      role="group"
      aria-label={t('proposals.draft.waiting')}
      tabIndex={-1}
      tone={plan ? 'asking' : 'plain'}
    >
      <CardRows>
        <DraftRow
          first
          to={<ToChip provider={provider} name={stepName(row.step, agents)} />}
          words={text}
          plus={(todo || sources) && <PlusChips todos={todo && [todo]} sources={sources} />}
        />
      </CardRows>
      {draft.editing && (
        <div className={styles.edit}>
          <StepAgent {...choice} />
          <StepBrief {...choice} />
        </div>
      )}
      {plan && (
        <DraftFoot
          busy={draft.sending}
          error={draft.error}
          onNotNow={draft.notNow}
          onEdit={draft.toggleEdit}
          editing={draft.editing}
          model={<StepModel {...choice} />}
          send={{
            label: t('proposals.draft.send-to', { agent }),
            onSend: draft.send,
            remember: card.ask ? draft.sendAndRemember : undefined,
          }}
        />
      )}
    </Card>
  );
}

function Sent({ card, plan, conversations, onOpen, row: { proposed, anchor } }: PlanView & { row: PlanRow }) {
  const [open, setOpen] = useState(false);
  const record = stepWith(plan, proposed.id);
  const live = liveRowOf(record, conversations);
  const state = stepState(
    { status: live?.running ? 'running' : (record?.status ?? 'pending') },
    live?.needsYou === 1,
  );
  const { agent, provider, text } = withAgent(proposed, record?.provider);
  const since = state === 'working' ? live?.startedAt : undefined;
  const now = useNow(open && since !== undefined);
  return (
    <FoldLine
      id={planCardId(card.planId)}
      text={`${t('proposals.draft.sent-one', { agent })} · ${foldPart(1, agent, state)}`}
      open={open}
      onToggle={() => setOpen(!open)}
    >
      <CardRow
        first
        title={text}
        by={provider}
        withWho={false}
        needsYou={state === 'needs'}
        progress={state === 'working'}
        status={{ text: withElapsed(stateText(state), since, now) }}
        onOpen={stepOpener(record?.conversationId, anchor, onOpen)}
      />
    </FoldLine>
  );
}
