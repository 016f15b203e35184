/*
 * Puts the agents settings together and holds what its sections share: one problem text and the
 * computer about to be removed. The status handed in decides which sections appear, and changes go
 * out through useAgentWrites. A removal is first kept in state, then confirmed in a sheet, and
 * only then carried out.
 */
import { useState } from 'react';
import type { AgentsComputer, AgentsView } from '../../../main/agents/computer/agents-status.ts';
import { useProblem } from '../../kit/data/late-failures.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';
import { InView } from '../rows/in-view.tsx';
import { PushRow, Row, RowButton } from '../rows/row.tsx';
import { Alert, Note, Rows, Section } from '../rows/section.tsx';
import { AgentsHere } from './agents-here.tsx';
import { Computers } from './computers/computers.tsx';
import { ThisComputer } from './computers/this-computer.tsx';
import { Folders } from './folders/folders.tsx';
import { Phone } from './phone.tsx';
import { useAgentWrites } from './use-agent-writes.ts';

interface AgentsPageProps {
  agents: AgentsView;
  onSetUp: () => void;
  /** Only where a main chat can be chosen. */
  onOpenMainChat?: () => void;
}

/** The agents of this computer, the folders that they work in, and the account's other computers. */
export function AgentsPage({ agents: status, onSetUp, onOpenMainChat }: AgentsPageProps) {
  const [problem, setProblem] = useProblem();
  // Either another computer from the list or the word for this one; while it is set, the
  // confirmation is open.
  const [removing, setRemoving] = useState<AgentsComputer | 'this'>();
  const { thisMacId, devices } = status;
  // Undefined when the list doesn't hold this computer, so the parts below have to do without its
  // name, usage and limits.
  const here = devices.find(({ deviceId }) => deviceId === thisMacId);
  // A connected computer whose agents aren't running still counts, so its agents and folders stay
  // visible. While checking or not set up, they are hidden together with the row for removal.
  const isPaired = status.state === 'ready' || status.state === 'not_running';
  // Failures of these writes land in the same problem text as those of AgentsHere, and the alert
  // further down shows it.
  const writes = useAgentWrites(setProblem);

  // The list of computers doesn't depend on isPaired: it appears from two devices on, since a
  // single one has nothing to be told apart from.
  return (
    <>
      <Section label={onThis(t('agents.this-mac'))}>
        <Note>{onThis(t('agents.intro'))}</Note>
        <Rows>
          <ThisComputer status={status} name={here?.name} onSetUp={onSetUp} />
        </Rows>
      </Section>
      {isPaired && (
        <>
          <AgentsHere {...{ status, here, writes }} onProblem={setProblem} />
          {onOpenMainChat && (
            <Rows>
              <PushRow
                title={t('main-chat.agents-title')}
                detail={t('main-chat.agents-body')}
                onOpen={onOpenMainChat}
              />
            </Rows>
          )}
          <Folders />
        </>
      )}
      {devices.length > 1 && <Computers status={status} onRename={writes.rename} onRemove={setRemoving} />}
      <Phone writes={writes} />
      {problem && (
        <InView key={problem}>
          <Alert>{problem}</Alert>
        </InView>
      )}
      {isPaired && (
        <Rows>
          <Row title={onThis(t('agents.remove-this-mac.title'))} detail={t('agents.remove-this-mac.detail')}>
            <RowButton
              danger
              aria-label={onThis(t('agents.remove-this-mac.button'))}
              onClick={() => setRemoving('this')}
            >
              {t('agents.remove-ellipsis')}
            </RowButton>
          </Row>
        </Rows>
      )}
      <Note>{t('agents.accounts-note')}</Note>
      {removing && (
        <RemoveComputerSheet
          computer={removing}
          onConfirm={() => {
            // Closes the sheet at once. The next line still has the computer, because removing
            // keeps its value from this render.
            setRemoving(undefined);
            writes.remove(removing);
          }}
          onCancel={() => setRemoving(undefined)}
        />
      )}
    </>
  );
}

interface RemoveComputerSheetProps {
  computer: AgentsComputer | 'this';
  onConfirm: () => void;
  onCancel: () => void;
}

/**
 * The answers go on to the sheet unchanged, so what a confirmation does is decided by AgentsPage.
 */
function RemoveComputerSheet({ computer, ...answers }: RemoveComputerSheetProps) {
  // Also narrows the type: computer.name is read only where computer is not the plain word.
  const isThis = computer === 'this';
  return (
    <ConfirmSheet
      title={
        isThis
          ? onThis(t('agents.remove-confirm.this-title'))
          : t('agents.remove-confirm.other-title', { name: computer.name })
      }
      body={isThis ? onThis(t('agents.remove-confirm.this-body')) : t('agents.remove-confirm.other-body')}
      confirm={t('common.remove')}
      {...answers}
    />
  );
}
