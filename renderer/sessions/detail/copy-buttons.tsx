import type { RecordingDetail } from '../../../main/library/records/session-detail.ts';
import { CopyButton } from '../../conversation/reply-tools/copy-button.tsx';
import { useApi } from '../../kit/api.tsx';
import { writeClip } from '../../kit/clips/clip.ts';
import { notesClipOf } from '../../kit/clips/notes-clip.ts';
import { transcriptClipOf } from '../../kit/clips/transcript-clip.ts';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { type SessionNames, selfName } from '../../kit/sessions/session-names.ts';
import { t } from '../../kit/translator.ts';

interface CopyProps {
  detail: RecordingDetail;
  names: SessionNames;
  /** Says what went wrong. */
  say: (text: string) => void;
}

export function CopyNotes({ detail, names, say }: CopyProps) {
  const api = useApi();
  return (
    <CopyButton
      label={t('sessions.copy-notes', { key: shortcutLabel('⇧⌘C') })}
      copy={() => writeClip(notesClipOf(api, detail, names))}
      onFail={() => say(t('session-actions.copy-notes-failed'))}
    />
  );
}

/** `only` is the speaker whose lines alone are shown. */
export function CopyTranscript({ detail, names, only, say }: CopyProps & { only?: number }) {
  const api = useApi();
  return (
    <CopyButton
      label={
        only === undefined
          ? t('sessions.copy-transcript')
          : t('sessions.copy-lines', { name: nameOf(names, only) })
      }
      copy={() => writeClip(transcriptClipOf(api, detail, names, only))}
      onFail={() => say(t('session-actions.copy-transcript-failed'))}
    />
  );
}

function nameOf(names: SessionNames, speaker: number): string {
  const own = names.personOf(speaker)?.isSelf ? selfName(names) : undefined;
  return own ?? names.labelOf(speaker);
}
