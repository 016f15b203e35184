/*
 * Plays sound and film with the browser's own controls, loading only metadata ahead of playing.
 * Both viewers pass their props on to the same link, which leads to the session named in the file,
 * and report a source that can't be played through onFailed.
 */
import { Button } from '../../kit/controls/button.tsx';
import { FileKindIcon } from '../../kit/files/file-kind-icon.tsx';
import { t } from '../../kit/translator.ts';
import type { ViewedFile } from '../frame/viewer.ts';
import styles from './players.module.css';

interface PlayerProps {
  file: ViewedFile;
  url: string;
  /**
   * Left out where sessions can't be opened from; the button is then missing even if the file
   * names a session.
   */
  onOpenSession?: (sessionId: string) => void;
  onFailed: () => void;
}

export function AudioViewer(props: PlayerProps) {
  const { file, url, onFailed } = props;
  return (
    <div className={styles.stage}>
      <FileKindIcon file={file} />
      <strong>{file.name}</strong>
      {/* biome-ignore lint/a11y/useMediaCaption: people's own recordings have none */}
      <audio controls preload="metadata" src={url} aria-label={file.name} onError={onFailed} />
      <SessionLink {...props} />
    </div>
  );
}

export function VideoViewer(props: PlayerProps) {
  const { file, url, onFailed } = props;
  return (
    <div className={styles.stage}>
      {/* biome-ignore lint/a11y/useMediaCaption: people's own films have none */}
      <video
        controls
        // The window lets nothing take the whole screen.
        controlsList="nofullscreen"
        preload="metadata"
        src={url}
        aria-label={file.name}
        onError={onFailed}
      />
      <SessionLink {...props} />
    </div>
  );
}

/**
 * Needs both a session and a way to open it, so either viewer can render it without checking
 * first.
 */
function SessionLink({ file: { sessionId }, onOpenSession }: PlayerProps) {
  if (!sessionId || !onOpenSession) return null;
  return (
    <Button size="small" onClick={() => onOpenSession(sessionId)}>
      {t('files.open-session')}
    </Button>
  );
}
