/*
 * Shows the tightest of an agent's open usage limits and, with more than one, a button that
 * unfolds the rest. The windows are worked out from the usage on each render; the only state kept
 * is whether all are shown. The plan's name goes into the button's words, or into a note of its
 * own when there is nothing to unfold.
 */
import { useState } from 'react';
import type { AgentUsage, UsageWindow } from '../../../main/agents/computer/agents-status.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { UsageBar } from '../../kit/usage/usage-bar.tsx';
import { openWindows, tightest } from '../../kit/usage/usage-windows.ts';
import { planLabel, windowName, windowStatus } from '../../kit/usage/usage-words.ts';
import styles from './usage-block.module.css';

interface UsageBlockProps {
  usage: AgentUsage | undefined;
  /** The agent could tell its usage. */
  connected: boolean;
}

/** How much of an agent's own plan is used: its tightest limit, and on request all of them. */
export function UsageBlock({ usage, connected }: UsageBlockProps) {
  const [showsAll, setShowsAll] = useState(false);
  const open = openWindows(usage);
  const lead = tightest(open);
  // No usage and no open window end alike: a note for a connected agent, nothing for one that
  // couldn't tell its usage anyway.
  if (!usage || !lead)
    return connected ? <small className={styles.note}>{t('agents.usage.unavailable')}</small> : null;
  const plan = planLabel(usage);
  // Minutes and scope together make the key, so no two open windows may share both. With three
  // windows, one shows folded and three unfolded; with a single one the button gives way to the
  // plan, if that is known.
  return (
    <div className={styles.block}>
      {(showsAll ? open : [lead]).map((window) => (
        <Limit key={`${window.minutes} ${window.scope}`} window={window} />
      ))}
      {open.length > 1 ? (
        <button
          type="button"
          className={styles.fold}
          aria-expanded={showsAll}
          onClick={() => setShowsAll(!showsAll)}
        >
          {foldWords(plan, showsAll)}
          <Icon name="chevronDown" />
        </button>
      ) : (
        plan && <small className={styles.note}>{t('agents.usage.plan', { plan })}</small>
      )}
    </div>
  );
}

/**
 * Names what the next press does, so an unfolded list gets the words for hiding. Without a plan
 * the wording leaves it out.
 */
function foldWords(plan: string | undefined, showsAll: boolean): string {
  if (plan) return t(showsAll ? 'agents.usage.plan-hide' : 'agents.usage.plan-all', { plan });
  return t(showsAll ? 'agents.usage.hide' : 'agents.usage.all');
}

function Limit({ window }: { window: UsageWindow }) {
  const name = windowName(window);
  return (
    <div className={styles.limit}>
      <span title={name}>{name}</span>
      <UsageBar percent={window.percent} />
      <span>{windowStatus(window)}</span>
    </div>
  );
}
