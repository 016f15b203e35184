import { useEffect, useState } from 'react';
import type { ChatArtifact as Artifact } from '../../../../main/chat/chat-turn.ts';
import { viewerFor } from '../../../../main/conversation/files/viewers.ts';
import { FoldButton } from '../../../conversation/cards/fold-button.tsx';
import { useApi } from '../../../kit/api.tsx';
import { Card, CardFoot } from '../../../kit/cards/card.tsx';
import { CardBoundary } from '../../../kit/cards/card-boundary.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { type FileCommands, useFileCommands, useQuickLook } from '../../../kit/files/file-commands.ts';
import { FileKindIcon } from '../../../kit/files/file-kind-icon.tsx';
import { t } from '../../../kit/translator.ts';
import { FileViewerBody } from '../../../viewers/file-viewer-body.tsx';
import type { ViewedFile } from '../../../viewers/frame/viewer.ts';
import styles from './artifacts.module.css';

/** The files that the product AI made in a reply. A new version of one is a new card. */
export function ChatArtifacts({ artifacts }: { artifacts: readonly Artifact[] }) {
  return artifacts.length > 0 && <WhileSignedIn artifacts={artifacts} />;
}

function WhileSignedIn({ artifacts }: { artifacts: readonly Artifact[] }) {
  const { auth } = useApi();
  const [hasLeft, setHasLeft] = useState(false);
  useEffect(() => auth.onChange(({ status }) => status !== 'signed_in' && setHasLeft(true)), [auth]);
  if (hasLeft) return null;
  return artifacts.map((artifact) => (
    <CardBoundary key={revisionOf(artifact)} of={artifact}>
      <ChatArtifact artifact={artifact} />
    </CardBoundary>
  ));
}

export function ChatArtifact({ artifact }: { artifact: Artifact }) {
  const file = { id: artifact.fileId, name: artifact.filename, mimeType: artifact.mimeType };
  const [open, setOpen] = useState(file.mimeType?.startsWith('image/') === true);
  const commands = useFileCommands(file);
  const { notice } = commands;
  return (
    <Card role="group" aria-label={file.name}>
      <FoldButton open={open} onToggle={() => setOpen(!open)}>
        <FileKindIcon file={file} /> <span className={styles.name}>{file.name}</span>
      </FoldButton>
      {open && <Preview file={file} revision={revisionOf(artifact)} commands={commands} />}
      {notice &&
        (notice.error ? <InlineError>{notice.text}</InlineError> : <p role="status">{notice.text}</p>)}
    </Card>
  );
}

function Preview({
  file,
  revision,
  commands,
}: {
  file: ViewedFile;
  revision: string;
  commands: FileCommands;
}) {
  const { files } = useApi();
  const quickLook = useQuickLook();
  const source = { revision, prepare: () => files.prepare(file.id) };
  return (
    <>
      <div className={styles.preview} data-viewer={viewerFor(file.name, file.mimeType)}>
        <FileViewerBody
          compact
          file={file}
          source={source}
          frame={{ kind: 'file', fileId: file.id }}
          quickLook={quickLook}
          commands={commands}
        />
      </div>
      <CardFoot>
        <Button kind="quiet" size="small" onClick={commands.open}>
          {t('files.open-default')}
        </Button>
      </CardFoot>
    </>
  );
}

function revisionOf({ fileId, version }: Artifact): string {
  return `${fileId}:${version ?? ''}`;
}
