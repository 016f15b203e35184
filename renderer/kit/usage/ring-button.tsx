/** The ring beside a composer's send button, with the limits behind it one click away. */
import type { ReactNode } from 'react';
import type { AgentUsage } from '../../../main/agents/computer/agents-status.ts';
import {
  type ConversationProvider,
  providerName,
} from '../../../main/conversation/threads/agent-providers.ts';
import { Button } from '../controls/button.tsx';
import { Popover } from '../layers/popover.tsx';
import { AgentMark } from '../marks/agent-mark.tsx';
import { t } from '../translator.ts';
import type { AiUsageState } from './ai-usage.ts';
import styles from './ring-button.module.css';
import { UsageLine } from './usage-line.tsx';
import { UsageRing } from './usage-ring.tsx';
import { openWindows, ringWindow } from './usage-windows.ts';
import { planLabel, weekLine, windowLine, windowName } from './usage-words.ts';

interface RingButtonProps {
  percent: number;
  /** Of the button. */
  label: string;
  /** Of what it opens. */
  title: string;
  children: ReactNode;
}

export function RingButton({ percent, label, title, children }: RingButtonProps) {
  return (
    <Popover
      above
      label={title}
      className={styles.panel}
      trigger={({ open, toggle }) => (
        <button
          type="button"
          className={styles.button}
          aria-label={label}
          aria-haspopup="dialog"
          aria-expanded={open}
          title={label}
          onClick={toggle}
        >
          <UsageRing percent={percent} />
        </button>
      )}
    >
      {() => children}
    </Popover>
  );
}

export function UsageRingButton({ state, onOpenPlan }: { state: AiUsageState; onOpenPlan?: () => void }) {
  const line = weekLine(state);
  const { percent } = line;
  return (
    <RingButton
      percent={percent}
      label={t('proposals.usage.ring', { percent })}
      title={t('proposals.usage.title')}
    >
      <UsageLine {...line} />
      {onOpenPlan && (
        <Button size="small" onClick={onOpenPlan}>
          {t('proposals.usage.see-plan')}
        </Button>
      )}
    </RingButton>
  );
}

interface AgentUsageRingProps {
  provider: ConversationProvider;
  usage?: AgentUsage;
  /** Its id and its label, with a space between; absent for the agent's default. */
  model?: string;
}

/** The ring counts for the conversation's model; the panel lists every limit. */
export function AgentUsageRing({ provider, usage, model }: AgentUsageRingProps) {
  const percent = ringWindow(usage, model)?.percent;
  if (!usage || percent === undefined) return null;
  const agent = providerName(provider);
  const plan = planLabel(usage);
  return (
    <RingButton percent={percent} label={t('agents.usage.ring', { agent, percent })} title={agent}>
      <div className={styles.agent}>
        <AgentMark provider={provider} size="xs" />
        <strong>{agent}</strong>
        {plan && <small>{t('agents.usage.plan', { plan })}</small>}
      </div>
      {openWindows(usage).map((window) => (
        <UsageLine
          key={`${window.minutes}:${window.scope ?? ''}`}
          {...windowLine(window, windowName(window))}
        />
      ))}
    </RingButton>
  );
}
