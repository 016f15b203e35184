/*
 * Shows an output as a button with its picture, and falls back to the plain chip when no picture
 * can be drawn. The picture comes from two reads, the thumbnail first and then, for images alone,
 * the prepared file itself. While an answer is awaited, the tile stands empty and is marked busy.
 */
import { useState } from 'react';
import { outputKind } from '../../../main/conversation/files/conversation-files.ts';
import { useApi } from '../../kit/api.tsx';
import { useAnswer } from '../../kit/data/use-answer.ts';
import { OutputChip, type OutputChipProps } from './output-chip.tsx';
import { usePrepared } from './output-reads.ts';
import { outputMeta, outputStatus } from './output-words.ts';
import styles from './outputs.module.css';

/** An image or a PDF as a tile; as a chip where there is no picture to be had. */
export function OutputThumb({ sessionId, ...chip }: OutputChipProps & { sessionId: string }) {
  const { output, info, onOpen } = chip;
  const picture = usePicture(sessionId, output);
  // Holds the URL that failed to load and not a mere flag, so that another URL for the same output
  // gets its own try.
  const [undrawable, setUndrawable] = useState<string>();
  // An undefined picture passes this test and draws the busy tile; null, a picture that failed or
  // a missing file gives the chip.
  if (picture === null || (picture && picture === undrawable) || outputStatus(output, info) === 'missing')
    return <OutputChip {...chip} />;
  return (
    <button type="button" className={styles.tile} title={output.name} onClick={onOpen}>
      <span className={styles.picture} data-kind={outputKind(output)} aria-busy={!picture}>
        {picture && <img src={picture} alt="" draggable={false} onError={() => setUndrawable(picture)} />}
      </span>
      <span className={styles.words}>
        <span className={styles.name}>{output.name}</span>
        {outputKind(output) === 'pdf' && <span className={styles.meta}>{outputMeta(output, info)}</span>}
      </span>
    </button>
  );
}

/** Undefined while it is awaited, null when there is none. An image without a thumbnail shows itself. */
function usePicture(sessionId: string, output: OutputChipProps['output']): string | null | undefined {
  const { agents } = useApi();
  // Hooks must run in the same order at each render, so both reads stand before the first return,
  // whichever of them is used.
  const prepared = usePrepared(sessionId, output);
  const thumbnail = useAnswer(
    () => agents.outputs.thumbnail(sessionId, output.id),
    `${sessionId}:${output.id}`,
  );
  if (thumbnail.status === 'loading') return undefined;
  if (thumbnail.status === 'ready' && thumbnail.result) return thumbnail.result;
  // Reached when the thumbnail failed or came back empty: a PDF then has no picture, while an
  // image goes on to its prepared URL.
  if (outputKind(output) !== 'image') return null;
  if (prepared.status === 'loading') return undefined;
  return prepared.status === 'ready' && prepared.result.ok ? prepared.result.url : null;
}
