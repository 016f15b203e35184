/**
 * The agents' work, kept in view above a composer: what needs the user, what works, waits or has finished, and the
 * steps of plans that are still to come. It shows a few rows, and opens upwards into all of them.
 */
import { Children, type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { useEscape } from '../../kit/layers/use-escape.ts';
import { usePressOutside } from '../../kit/layers/use-press-outside.ts';
import { t } from '../../kit/translator.ts';
import { canStop, collapsedRows, type PendingStepRow, type TrayEntry } from './rules/tray-entries.ts';
import { TrayRows } from './tray-rows.tsx';
import { TraySummary } from './tray-summary.tsx';
import { useFolding } from './use-folding.ts';
import { useStopTurns } from './use-stop-turns.ts';
import { useTrayEntries } from './use-tray-entries.ts';
import { useTrayRoom } from './use-tray-room.ts';
import styles from './work-tray.module.css';

interface WorkTrayProps {
  rows: readonly AgentConversationRow[];
  /** The conversations of the open chat or thread. Without them the tray is the whole account's. */
  members?: ReadonlySet<string>;
  steps?: readonly PendingStepRow[];
  /** The plans that steps belong to. */
  asks?: readonly PlanRecord[];
  /** The conversation that is open beside the chat. */
  linked?: string;
  onOpen: (sessionId: string) => void;
  /** The account's count, which includes what the tray has no row for. */
  needsYou?: number;
  onOpenNeedsYou?: () => void;
  notices?: readonly ReactNode[];
}

const NONE: readonly never[] = [];

export function WorkTray(props: WorkTrayProps) {
  const { rows, members, steps = NONE, asks = NONE, linked, onOpen, needsYou = 0, onOpenNeedsYou } = props;
  const notices = Children.toArray(props.notices);
  const entries = useTrayEntries(rows, members, steps);
  const panel = useRef<HTMLElement>(null);
  const [expanded, setExpanded] = useState(false);
  const collapse = () => setExpanded(false);
  if (expanded && entries.length === 0) collapse();
  useEscape(expanded, collapse);
  usePressOutside(expanded, panel, collapse);

  const shown = useMemo(
    () => (expanded ? entries : entries.slice(0, collapsedRows(entries.length))),
    [entries, expanded],
  );
  const drawn = useFolding(shown);
  const turns = useStopTurns();
  const draws = drawn.length > 0 || notices.length > 0;
  const room = useTrayRoom(panel, draws);
  const open = useCallback(
    (sessionId: string) => {
      setExpanded(false);
      if (sessionId !== linked) onOpen(sessionId);
    },
    [linked, onOpen],
  );
  if (!draws) return null;

  const needs = members ? needing(entries) : needsYou;
  const hidden = entries.length - shown.length;
  const stoppable = expanded
    ? entries.flatMap((entry) => (entry.kind === 'row' ? entry.row : [])).filter(canStop)
    : [];
  const openNeedsYou = () => {
    collapse();
    onOpenNeedsYou?.();
  };
  return (
    <section ref={panel} className={styles.tray} aria-label={t('work.tray.label')} data-raised>
      {drawn.length > 0 && (
        <TrayRows
          {...{ drawn, asks, linked, turns }}
          bound={expanded ? room?.open : room?.rows}
          onOpen={open}
        />
      )}
      {(expanded || hidden > 0 || needs > needing(shown)) && (
        <TraySummary
          {...{ needs, hidden, expanded }}
          onToggle={() => setExpanded(!expanded)}
          onOpenNeedsYou={!members && onOpenNeedsYou ? openNeedsYou : undefined}
          onStopAll={stoppable.length > 1 ? () => turns.stop(stoppable) : undefined}
        />
      )}
      {notices.length > 0 && <div className={styles.notices}>{notices}</div>}
    </section>
  );
}

function needing(entries: readonly TrayEntry[]): number {
  return entries.filter(({ group }) => group === 'needs').length;
}
