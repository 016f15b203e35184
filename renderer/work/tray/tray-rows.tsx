/*
 * Draws the tray's entries as one list inside an area of bounded height, choosing a conversation
 * row or a plan step row for each. Status is read once here and handed down, and the plans in asks
 * are searched for the one that a row belongs to. The list's own height is measured against the
 * bound to decide whether the area is marked as scrolling.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { useProposalsOn } from '../../kit/status/proposals.ts';
import { StepTrayRow } from './rows/step-tray-row.tsx';
import { TrayRow } from './rows/tray-row.tsx';
import type { DrawnEntry } from './rules/folding.ts';
import { endedStep, entryKey } from './rules/tray-entries.ts';
import type { StopTurns } from './use-stop-turns.ts';
import styles from './work-tray.module.css';

interface TrayRowsProps {
  drawn: readonly DrawnEntry[];
  /**
   * A step row looks up its plan here by id, and a conversation row the step that ended in it, the
   * latter only while proposals are on.
   */
  asks: readonly PlanRecord[];
  linked?: string;
  turns: StopTurns;
  /** The greatest height, in pixels. */
  bound?: number;
  onOpen: (sessionId: string) => void;
}

/** The area of the tray that scrolls. What its rows share is read here, once for all of them. */
export function TrayRows({ drawn, asks, linked, turns, bound, onOpen }: TrayRowsProps) {
  const agents = useAgentsStatus();
  const proposalsOn = useProposalsOn();
  // The ref must sit on the list inside the bounded area, not on the area itself, whose height
  // stops at the bound.
  const { list, overflows } = useOverflow(bound);
  return (
    <div
      className={styles.rows}
      style={{ maxHeight: bound }}
      data-tray-rows
      data-scrolls={overflows || undefined}
    >
      <ul ref={list}>
        {drawn.map(({ entry, leaving }) => (
          <li key={entryKey(entry)} className={styles.entry} inert={leaving}>
            {entry.kind === 'row' ? (
              <TrayRow
                row={entry.row}
                group={entry.group}
                agents={agents}
                proposalsOn={proposalsOn}
                linked={entry.row.sessionId === linked}
                stopping={turns.stopping(entry.row)}
                ended={proposalsOn ? endedStep(entry.row, asks) : undefined}
                onStop={turns.stop}
                onOpen={onOpen}
              />
            ) : (
              <StepTrayRow
                step={entry.step}
                plan={asks.find(({ id }) => id === entry.step.planId)}
                agents={agents}
              />
            )}
          </li>
        ))}
      </ul>
    </div>
  );
}

/** The area scrolls only when it must: one that scrolls would cut a row's menu down to the height of a row or two. */
function useOverflow(bound = Number.POSITIVE_INFINITY) {
  // Without a bound the limit is infinite, so the list never counts as overflowing.
  const list = useRef<HTMLUListElement>(null);
  const [overflows, setOverflows] = useState(false);
  // A layout effect measures before the browser paints, so the area doesn't first appear in the
  // wrong mode.
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    // A list exactly as high as the bound still fits.
    const measure = () => setOverflows(element.offsetHeight > bound);
    measure();
    // Rows that come, go or change height resize the list without changing the bound, so the
    // effect alone would miss them.
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [bound]);
  return { list, overflows };
}
