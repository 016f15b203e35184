/*
 * Shows, behind a fold, the task, facts, folder and tools that go with a proposal handed to an
 * agent. The outer component decides whether there is anything to show and holds the fold's state;
 * `Instructions` derives the details from the proposal and the agents' status, and `Fact` draws
 * one fact with its moment. Nothing here changes the proposal.
 */
import { useState } from 'react';
import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import { textsOf } from '../../../../main/base/values/stored-values.ts';
import { composeBrief } from '../../../../main/conversation/proposals/hand-off-brief.ts';
import type { BriefFact, TodoProposal } from '../../../../main/conversation/proposals/proposals.ts';
import { FoldButton } from '../../../conversation/cards/fold-button.tsx';
import { Card } from '../../../kit/cards/card.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { Collapse } from '../../../kit/markdown/collapse.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../../kit/threads/agent-names.ts';
import { t } from '../../../kit/translator.ts';
import { computerOf } from '../rules/doers.ts';
import { agentName, momentLabel, placeFolder } from '../rules/proposal-words.ts';
import { Pill, Pills } from './pill.tsx';
import styles from './proposal-instructions.module.css';

interface ProposalInstructionsProps {
  proposal: TodoProposal;
  agents: AgentsStatus;
  onOpenMoment?: (sessionId: string, atMs: number) => void;
}

/** What an agent will be told, besides the lists that stand above. */
export function ProposalInstructions(props: ProposalInstructionsProps) {
  const { proposal } = props;
  const [open, setOpen] = useState(false);
  // `composeBrief` serves only as a test here: its text isn't shown, but a proposal that it can't
  // compose gets no card. The return has to stay below `useState`, because hooks must run in the
  // same order at every drawing.
  if (proposal.by === 'noriva' || !composeBrief(proposal).ok) return null;
  const agent = agentName(proposal);
  return (
    <Card tone="settled">
      <FoldButton open={open} onToggle={() => setOpen(!open)}>
        <AgentMark provider={proposal.by} size="xs" />
        <span className={styles.head}>
          <b>{t('proposals.instructions-for', { agent })}</b>{' '}
          {!open && <small>{t('proposals.instructions-hint', { agent })}</small>}
        </span>
      </FoldButton>
      <Collapse open={open}>
        <Instructions {...props} />
      </Collapse>
    </Card>
  );
}

function Instructions({ proposal, agents, onOpenMoment }: ProposalInstructionsProps) {
  const { brief, mode, by, source } = proposal;
  const folder = placeFolder(proposal, agents);
  // Without a known computer, or without an entry for this agent, `textsOf` is handed undefined.
  // The pills below map over its result, so it must answer a list even then.
  const tools = textsOf(computerOf(proposal, agents)?.tools?.[by]);
  // A fact carries a time but no session, so every moment opens in the first session of the
  // source.
  const sessionId = source.sessions[0]?.session_id;
  // Stays undefined when either the session or the handler is missing. `Fact` then still shows the
  // time, but its button is disabled.
  const openMoment = sessionId && onOpenMoment ? (atMs: number) => onOpenMoment(sessionId, atMs) : undefined;
  return (
    <div className={styles.body}>
      <p>{brief.task}</p>
      {(folder || mode === 'plan') && (
        <Pills>
          {folder && <Pill mark={<Icon name="fileFolder" />} name={folder} />}
          {mode === 'plan' && <Pill mark={<Icon name="eye" />} name={t('proposals.plans-first')} />}
        </Pills>
      )}
      {brief.facts.length > 0 && (
        <div className={styles.facts}>
          <h3>{t('proposals.from-the-meeting')}</h3>
          <ul>
            {brief.facts.map((fact) => (
              <Fact key={fact.id} fact={fact} onOpen={openMoment} />
            ))}
          </ul>
        </div>
      )}
      <Pills>
        {t('proposals.can-also-use')}
        <Pill mark={<AgentMark provider="noriva" size="xs" />} name={providerNameOf('noriva')} />
        {tools.map((tool) => (
          <Pill key={tool} mark={<Icon name="plug" />} name={tool} />
        ))}
      </Pills>
    </div>
  );
}

function Fact({ fact, onOpen }: { fact: BriefFact; onOpen?: (atMs: number) => void }) {
  // A moment at 0 ms is a real one, the very start, so the button is left out only when `at_ms` is
  // undefined, not when it is falsy.
  const { text, speaker, at_ms } = fact;
  // Takes the first character of the name: "Ana" gives "A". A missing or empty name leaves nothing
  // to take, and the default "?" steps in.
  const [initial = '?'] = speaker ?? '';
  return (
    <li>
      <span className={styles.speaker} title={speaker}>
        {initial.toUpperCase()}
      </span>
      <span className={styles.said}>{text}</span>
      {at_ms !== undefined && (
        <button type="button" className={styles.moment} disabled={!onOpen} onClick={() => onOpen?.(at_ms)}>
          {momentLabel(at_ms)}
        </button>
      )}
    </li>
  );
}
