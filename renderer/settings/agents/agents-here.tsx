/*
 * Lists the agents of one computer: the built-in ones first, then those that the user added, then
 * a row for adding another. Pausing goes through the writes handed in by the page, while adding
 * and removing own agents goes through the hook used here. Notes below the rows tell of an agent
 * still awaited or just removed.
 */
import { useState } from 'react';
import type { AgentsComputer, AgentsView } from '../../../main/agents/computer/agents-status.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';
import { ActionRow } from '../rows/row.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';
import { BuiltInAgentRow } from './built-in-agent-row.tsx';
import { AcpRow } from './own-agents/acp-row.tsx';
import { acpProvider } from './own-agents/acp-words.ts';
import { AddAgentSheet } from './own-agents/add-agent-sheet.tsx';
import { useAcpAgents } from './own-agents/use-acp-agents.ts';
import { builtInAgents } from './provider-words.ts';
import type { AgentWrites, OnProblem } from './use-agent-writes.ts';

interface AgentsHereProps {
  status: AgentsView;
  /**
   * May be absent: the caption then names no computer, and the added agents show no usage.
   */
  here: AgentsComputer | undefined;
  /**
   * Its pausing field holds one provider, so at most that provider's row is shown as busy.
   */
  writes: AgentWrites;
  onProblem: OnProblem;
}

export function AgentsHere({ status, here, writes, onProblem }: AgentsHereProps) {
  // The sheet hands a new agent to own.take and the rows call own.remove, so the list and both
  // notes draw on the same state.
  const own = useAcpAgents(status, onProblem);
  // The sheet is mounted only while this is true, so it starts afresh each time it is opened.
  const [adding, setAdding] = useState(false);
  return (
    <Section caption={here ? t('agents.on-computer', { name: here.name }) : onThis(t('agents.on-this-mac'))}>
      <Rows>
        {builtInAgents(status).map((provider) => (
          <BuiltInAgentRow
            key={provider}
            provider={provider}
            status={status}
            busy={writes.pausing === provider}
            onPause={(paused) => writes.pause(provider, paused)}
          />
        ))}
        {own.added.map((agent) => (
          <AcpRow
            key={agent.name}
            agent={agent}
            availability={status.providers?.[acpProvider(agent.name)]}
            usage={here?.usage?.[acpProvider(agent.name)]}
            onRemove={() => own.remove(agent.name)}
          />
        ))}
        <ActionRow icon="plus" title={t('agents.acp.add')} onClick={() => setAdding(true)} />
      </Rows>
      {own.waiting && (
        <div role="status">
          <Note>{onThis(t('agents.acp.waiting'))}</Note>
        </div>
      )}
      {own.removed && (
        <div role="status">
          <Note>{own.removed}</Note>
        </div>
      )}
      <Note>{t('agents.acp.note')}</Note>
      {adding && <AddAgentSheet onClose={() => setAdding(false)} onAdded={own.take} />}
    </Section>
  );
}
