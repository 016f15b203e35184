/** One proposal in full: where it came up, who does it, what comes of it, and what the doer will be told. */
import { useEffect, useEffectEvent, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import type { Back } from '../../kit/detail-head/way-back.ts';
import { useSessionAudio } from '../../kit/sessions/use-session-audio.ts';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { useProposalsOn } from '../../kit/status/proposals.ts';
import { useTodo } from '../../kit/todos/window-todos.ts';
import { t } from '../../kit/translator.ts';
import { hideLocally, useLocalProposals } from './editing/local-proposals.ts';
import { sheetOf } from './editing/sheet-controller.ts';
import { useTransport } from './editing/use-transport.ts';
import { carriedFiles } from './inspector/file-pills.tsx';
import { ProposalBlocks } from './inspector/proposal-blocks.tsx';
import { ProposalInstructions } from './inspector/proposal-instructions.tsx';
import { SourceLine } from './inspector/source-line.tsx';
import { StartFoot } from './inspector/start-foot.tsx';
import { WhoRow } from './inspector/who-row.tsx';
import type { OpenedProposal } from './opened-proposal.ts';
import styles from './proposal-inspector.module.css';
import { type HeldProposal, heldProposal } from './rules/card-rows.ts';

interface ProposalInspectorProps {
  target: OpenedProposal;
  onClose: () => void;
  /** It stands in the main column. */
  back?: Back;
  /** It is a tab of a chat's panel, which closes it. */
  inTab?: boolean;
  onOpenSession: (sessionId: string, atMs?: number) => void;
}

export function ProposalInspector(props: ProposalInspectorProps) {
  const { row } = props.target;
  const held = heldProposal(row, useTodo(row.item_id), useLocalProposals());

  // It was given away or set aside, or its to-do was deleted, maybe elsewhere: its place would stay, with nothing in it.
  const isGone = held === undefined;
  const close = useEffectEvent(props.onClose);
  useEffect(() => {
    if (isGone) close();
  }, [isGone]);

  return useProposalsOn() && held ? <Inspector {...props} held={held} /> : null;
}

function Inspector(props: ProposalInspectorProps & { held: HeldProposal }) {
  const { target, held, onClose, back, inTab, onOpenSession } = props;
  const { meeting, cardEventId } = target;
  const { proposal, base } = held;
  const [editing, setEditing] = useState(false);
  const agents = useAgentsStatus();
  const audio = useMeetingAudio(meeting.sessionId);
  const sheet = sheetOf(base.id);
  useTransport(sheet, held);

  function openMoment(sessionId: string, atMs: number) {
    if (audio && sessionId === meeting.sessionId) audio.playFrom(atMs);
    else onOpenSession(sessionId, atMs);
  }

  const actions = (
    <>
      <Button kind="quiet" size="toolbar" aria-pressed={editing} onClick={() => setEditing(!editing)}>
        {editing ? t('proposals.edit.done') : t('proposals.edit.edit')}
      </Button>
      {!back && !inTab && <IconButton icon="close" label={t('proposals.close')} small onClick={onClose} />}
    </>
  );

  return (
    <section className={styles.inspector} aria-label={proposal.title} data-in-tab={inTab || undefined}>
      <Toolbar actions={actions}>
        {back ? (
          <ThreadBack back={back} title={proposal.title} />
        ) : (
          <h2 title={proposal.title}>{proposal.title}</h2>
        )}
      </Toolbar>
      <div className={styles.scroller}>
        <div className={styles.body}>
          <SourceLine
            meeting={meeting}
            atMs={proposal.source.sessions[0]?.anchor_at_ms}
            audio={audio}
            onOpenSession={onOpenSession}
          />
          <WhoRow proposal={proposal} agents={agents} sheet={sheet} onNotMine={() => hideLocally(base.id)} />
          <ProposalBlocks
            proposal={proposal}
            editing={editing ? { sheet } : undefined}
            files={carriedFiles(proposal)}
          />
          <ProposalInstructions proposal={proposal} agents={agents} onOpenMoment={openMoment} />
        </div>
      </div>
      <StartFoot held={held} cardEventId={cardEventId} onStarted={onClose} />
    </section>
  );
}

function useMeetingAudio(sessionId: string) {
  const { library } = useApi();
  const { data } = useAsync(() => library.getSession(sessionId), `session:${sessionId}`, ['sessions']);
  const fileId = data && 'audioFileId' in data ? data.audioFileId : undefined;
  return useSessionAudio(fileId, data?.session.durationMillis, sessionId);
}
