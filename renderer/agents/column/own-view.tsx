import { memo } from 'react';
import { ChangesTab } from '../../changes/changes-tab.tsx';
import type { ChangesTarget } from '../../conversation/changes/changes-target.ts';
import type { ConversationFile } from '../../conversation/outputs/conversation-files.ts';
import { FilesTab } from '../../files/outputs/files-tab.tsx';
import type { OwnViewName } from './use-pane-views.ts';

interface OwnViewProps {
  view: OwnViewName;
  target: ChangesTarget;
  files: readonly ConversationFile[];
  /** Something of it was put into the conversation's draft. */
  onUsed?: () => void;
}

export const OwnView = memo(function OwnView({ view, target, files, onUsed }: OwnViewProps) {
  if (view === 'changes') return <ChangesTab target={target} onUsed={onUsed} />;
  return <FilesTab sessionId={target.sessionId} files={files} outputId={target.outputId} onUsed={onUsed} />;
});
