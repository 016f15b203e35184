/**
 * A plan of the product AI in the chat, from its proposal to its end. Which card shows it follows from its record, and
 * from whether plans are drafts that the user sends or questions that the user approves.
 */
import { useEffect, useRef, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { useProposalsOn } from '../../kit/status/proposals.ts';
import { t } from '../../kit/translator.ts';
import { AskCard } from './approval/ask-card.tsx';
import { ParentCard } from './approval/parent-card.tsx';
import { PlanSteps } from './approval/plan-steps.tsx';
import { PlanDraft } from './draft/plan-draft.tsx';
import { PlanStepper } from './draft/plan-stepper.tsx';
import styles from './plan-card.module.css';
import type { PlanModify, PlanView, UnsentPlanView } from './plan-view.ts';
import { isSent } from './rules/plan-rows.ts';
import { neverStarted } from './rules/step-state.ts';
import { dropPlanChoices } from './use-plan-draft.ts';

interface PlanCardProps extends PlanView {
  modify: PlanModify;
  /** The conversations that the chat's own messages went to. */
  sentTo: ReadonlySet<string>;
}

export function PlanCard(props: PlanCardProps) {
  const { card, plan } = props;
  const Kind = useProposalsOn() ? AsDraft : AsApproval;
  const [unsaved, setUnsaved] = useState(false);
  useKnownPlan(props);
  const isAnswered = isSent(plan);
  useEffect(() => {
    if (isAnswered) dropPlanChoices(card.planId);
  }, [isAnswered, card.planId]);
  if (plan?.status === 'superseded') return null;
  return (
    <>
      <Kind key={card.planId} {...props} onUnsaved={() => setUnsaved(true)} />
      {unsaved && (
        <p className={styles.line} role="status">
          {t('work.handoff-ask.unsaved')}
        </p>
      )}
    </>
  );
}

function AsDraft(props: PlanCardProps & UnsentPlanView) {
  const { card, plan } = props;
  if (plan?.status === 'stopped' && neverStarted(plan))
    return <p className={styles.line}>{t('proposals.draft.declined')}</p>;
  return card.steps.length > 1 ? <PlanStepper {...props} /> : <PlanDraft {...props} />;
}

function AsApproval(props: PlanCardProps & UnsentPlanView) {
  const { card, plan } = props;
  if (!plan || plan.status === 'proposed')
    return card.ask ? <AskCard {...props} /> : <PlanSteps {...props} />;
  if (plan.status !== 'stopped') return <ParentCard {...props} plan={plan} />;
  const wasDeclined = card.ask && neverStarted(plan);
  return (
    <p className={styles.line}>
      {wasDeclined
        ? t('work.handoff-ask.declined', { agent: card.steps[0]?.agent })
        : t('proposals.progress.stopped')}
    </p>
  );
}

/** A card can arrive before its record. It asks once: the record of an old plan may never come. */
function useKnownPlan({ plan, agents }: PlanView) {
  const api = useApi();
  const hasAsked = useRef(false);
  const isMissing = plan === undefined && agents.state !== 'checking';
  useEffect(() => {
    if (!isMissing || hasAsked.current) return;
    hasAsked.current = true;
    api.agents.refresh().catch(() => {});
  }, [api, isMissing]);
}
