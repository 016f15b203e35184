/*
 * Draws agents' limits and a computer's name field from made-up data, without a real account or
 * computer. The records in USED become one row each, while the rename specimen keeps name and edit
 * state itself and changes both in its callbacks.
 */
import { useState } from 'react';
import type { AgentUsage } from '../../main/agents/computer/agents-status.ts';
import { AgentMark } from '../kit/marks/agent-mark.tsx';
import { AgentRow } from '../settings/agents/agent-row.tsx';
import { ComputerRow } from '../settings/agents/computers/computer-row.tsx';
import { UsageBlock } from '../settings/agents/usage-block.tsx';
import { Rows } from '../settings/rows/section.tsx';
import type { Specimens } from './frame/groups.ts';

const HOUR_MS = 3_600_000;
/**
 * In minutes, as the windows below are counted: 7 * 24 * 60 = 10080.
 */
const WEEK = 7 * 24 * 60;
/**
 * Counted from the moment the module loads, so inHours(1.5) lies 5400000 ms ahead then and draws
 * nearer while the page stays open.
 */
const inHours = (hours: number) => Date.now() + hours * HOUR_MS;

const USED: Record<string, AgentUsage | undefined> = {
  'Several limits': {
    plan: 'max',
    windows: [
      { minutes: 300, percent: 34, resetsAt: inHours(1.5) },
      { minutes: WEEK, percent: 93, resetsAt: inHours(70) },
      { minutes: WEEK, percent: 12.4, scope: 'Large', resetsAt: inHours(70) },
    ],
  },
  'Nothing left': { windows: [{ minutes: 300, percent: 100, resetsAt: inHours(2) }] },
  'A plan with one limit': { plan: 'pro', windows: [{ minutes: 1440, percent: 3 }] },
  'Not known': undefined,
};

function Limits() {
  return (
    <Rows>
      {Object.entries(USED).map(([name, usage]) => (
        <AgentRow key={name} mark={<AgentMark provider="claude" size="lg" />} name={name} state="Signed in">
          <UsageBlock usage={usage} connected />
        </AgentRow>
      ))}
    </Rows>
  );
}

/** Somebody renames it from the phone as soon as the field for its name is open here. */
function RenamedTwice() {
  const [name, setName] = useState('Mac mini');
  const [renaming, setRenaming] = useState(false);
  return (
    <Rows>
      <ComputerRow
        computer={{ deviceId: 'mini', name, platform: 'darwin', online: true }}
        isThis={false}
        renaming={renaming}
        onStartRenaming={() => {
          // React batches the two updates, so the field opens in the same render that brings the
          // other name.
          setRenaming(true);
          setName('Mac in the office');
        }}
        onRename={(text) => {
          setRenaming(false);
          // Undefined means that no new text came, and the name stays 'Mac in the office' rather
          // than going back to 'Mac mini'.
          if (text !== undefined) setName(text);
        }}
      />
    </Rows>
  );
}

export const specimens: Specimens = { Limits, 'Renamed from two places': RenamedTwice };
