import type { UsageWindow } from '../../../main/agents/computer/agents-status.ts';
import { dotted } from '../../../main/base/values/text.ts';
import {
  type ConversationProvider,
  providerName,
} from '../../../main/conversation/threads/agent-providers.ts';
import { formatUntil } from '../formats/time.ts';
import { Icon } from '../icons/icon.tsx';
import { AgentMark } from '../marks/agent-mark.tsx';
import { t } from '../translator.ts';
import { clampPercent } from './ai-usage.ts';
import { UsageBar } from './usage-bar.tsx';
import styles from './usage-line.module.css';
import { type UsageLineFields, windowLine } from './usage-words.ts';

/** One limit: how full it is, whether it will last, and when it begins anew. */
export function UsageLine(line: UsageLineFields) {
  const { title, mark, percent, pace } = line;
  return (
    <div className={styles.line}>
      <div className={styles.head}>
        <Title title={title} mark={mark} />
        <span className={styles.percent}>{percent}%</span>
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: the native meter can't hold the tick of the pace */}
      <div
        className={styles.meter}
        role="meter"
        aria-label={t('agents.usage.line', { title, percent })}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={clampPercent(percent)}
      >
        <UsageBar percent={percent} />
        {pace && <span className={styles.tick} style={{ left: `${pace.elapsed}%` }} />}
      </div>
      <Foot {...line} />
    </div>
  );
}

export function AgentUsageRow({ provider, lead }: { provider: ConversationProvider; lead?: UsageWindow }) {
  const name = providerName(provider);
  if (lead) return <UsageLine {...windowLine(lead, name, true)} mark={provider} />;
  return (
    <div className={styles.line}>
      <div className={styles.head}>
        <Title title={name} mark={provider} />
      </div>
      <div className={styles.foot}>{t('agents.usage.unavailable')}</div>
    </div>
  );
}

function Title({ title, mark }: Pick<UsageLineFields, 'title' | 'mark'>) {
  return (
    <>
      {mark && <AgentMark provider={mark} size="xs" />}
      <strong title={title}>{title}</strong>
    </>
  );
}

function Foot({ note, pace, status, resetsAt, compact = false }: UsageLineFields) {
  const when = resetsAt === undefined ? undefined : formatUntil(resetsAt);
  const right = dotted(status, when && t('proposals.usage.resets', { when }));
  if (!note && !pace && !right) return null;
  return (
    <div className={styles.foot}>
      <span>
        {note}
        {note && pace && ' · '}
        {pace && (pace.ahead ? <em>{t('agents.usage.pace-ahead')}</em> : t('agents.usage.pace-on'))}
      </span>
      {compact && when ? (
        <span className={styles.reset} role="img" aria-label={right} title={right}>
          <Icon name="retry" />
          {when}
        </span>
      ) : (
        <span>{right}</span>
      )}
    </div>
  );
}
