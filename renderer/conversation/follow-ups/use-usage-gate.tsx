/** The week's allowance of the product AI, as a chat's composer shows it and respects it. */
import { useEffect, useState } from 'react';
import { AI_USAGE_WEEK } from '../../../main/account/feature-flags.ts';
import { useApi } from '../../kit/api.tsx';
import { formatUntil } from '../../kit/formats/time.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { aiUsageState, useAiUsage } from '../../kit/usage/ai-usage.ts';
import { UsageRingButton } from '../../kit/usage/ring-button.tsx';
import { UsageCapsule, UsedUpCard } from '../../kit/usage/usage-notices.tsx';

const CAPSULE_KEY = 'noriva:ai-usage-capsule';
const MAX_TIMER_MS = 2_147_483_647;

interface UsageGateInputs {
  /** Rises with every finished turn. */
  version: number;
  /** The next message doesn't count against the allowance. */
  exempt: boolean;
  onOpenPlan?: () => void;
}

export function useUsageGate({ version, exempt, onOpenPlan }: UsageGateInputs) {
  const { account } = useApi();
  const isWeekOff = useExperiments().flags[AI_USAGE_WEEK] === false;
  const [ticks, setTicks] = useState(0);
  const [wasRefused, setRefused] = useState(false);
  const [dismissedWeek, setDismissedWeek] = useState(storedWeek);
  const { usage, plan } = useAiUsage(version + ticks) ?? {};
  const state = usage && aiUsageState(usage);
  const resetsAt = state?.usedUp?.resetsAt;
  if (wasRefused && resetsAt === undefined) setRefused(false);

  useEffect(() => {
    if (resetsAt === undefined) return;
    const delay = Math.min(Math.max(resetsAt - Date.now(), 0) + 1, MAX_TIMER_MS);
    const timer = setTimeout(() => setTicks(ticks + 1), delay);
    return () => clearTimeout(timer);
  }, [resetsAt, ticks]);

  /** Fails while nothing is left. The plan is read again first: it may have grown since. */
  async function pass() {
    const applies = usage && aiUsageState(usage).usedUp && !exempt && !isWeekOff;
    const fresh =
      applies &&
      (await account.plan().then(
        ({ aiUsage }) => aiUsage,
        () => usage,
      ));
    const isUsedUp = Boolean(fresh && aiUsageState(fresh).usedUp);
    if (applies || resetsAt !== undefined) setTicks((before) => before + 1);
    setRefused(isUsedUp);
    if (isUsedUp) throw new Error(t('proposals.usage.used-up'));
  }

  function notice() {
    if (!usage || !state) return undefined;
    if (wasRefused && !exempt)
      return <UsedUpCard state={state} onUpgrade={plan === 'Pro' ? undefined : onOpenPlan} />;
    if (!state.warn || dismissedWeek === usage.weekResetsAt) return undefined;
    const dismiss = () => {
      storeWeek(usage.weekResetsAt);
      setDismissedWeek(usage.weekResetsAt);
    };
    return <UsageCapsule state={state} onDismiss={dismiss} />;
  }

  return {
    /** Absent while there is nothing to ask, so that a message leaves with the press. */
    pass: resetsAt === undefined ? undefined : pass,
    notice: notice(),
    placeholder:
      resetsAt === undefined || exempt
        ? undefined
        : t('proposals.usage.back', { when: formatUntil(resetsAt) }),
    ring: state && <UsageRingButton state={state} onOpenPlan={onOpenPlan} />,
  };
}

function storedWeek(): string | null {
  try {
    return localStorage.getItem(CAPSULE_KEY);
  } catch {
    return null;
  }
}

function storeWeek(weekResetsAt: string) {
  try {
    localStorage.setItem(CAPSULE_KEY, weekResetsAt);
  } catch {
    // It then stays dismissed in this view only.
  }
}
