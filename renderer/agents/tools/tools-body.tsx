/*
 * Chooses what the open tools panel holds: the full panel once there are tools, otherwise a
 * loading line or a button to try again. The same notes stand above either one, so being offline,
 * the trust note and a problem are told in both cases.
 */
import { useState } from 'react';
import type { ConversationTools } from '../../../main/agents/messages/agent-tools.ts';
import { Button } from '../../kit/controls/button.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import { Reason, ToolsNote, type ToolsOwner } from './tool-rows.tsx';
import styles from './tools.module.css';
import { ToolsPanel } from './tools-panel.tsx';

interface ToolsBodyProps {
  /** With the switches that are still on their way. */
  tools: ConversationTools | undefined;
  read: Pick<CachedRead<ConversationTools>, 'status' | 'reload'>;
  owner: ToolsOwner;
  computer: string;
  firstUse: boolean;
  problem?: string;
}

export function ToolsBody({ tools, read, owner, computer, firstUse, problem }: ToolsBodyProps) {
  // It stays for this opening: the switches would otherwise move away under the first click.
  const [explains] = useState(firstUse);
  const notes = (
    <div className={styles.notes}>
      {!owner.live && <ToolsNote offline text={t('agent.tools.offline', { computer })} />}
      {explains && <ToolsNote text={t('agent.tools.trust')} />}
      {problem && <InlineError>{problem}</InlineError>}
    </div>
  );
  // Tools at hand win over the status of the read, so a reload that is under way or has failed
  // doesn't take the rows away.
  if (tools) return <ToolsPanel tools={tools} owner={owner} notes={notes} />;
  // Trying again is offered only while the owner is live. Offline, the note about the computer
  // stands alone once loading is over.
  return (
    <div className={styles.panel}>
      {notes}
      {read.status === 'loading' && <Reason text={t('ui.loading-more')} />}
      {read.status !== 'loading' && owner.live && (
        <Button size="small" onClick={read.reload}>
          {t('chat.try-again')}
        </Button>
      )}
    </div>
  );
}
