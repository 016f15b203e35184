/*
 * Draws the first outputs of a message in two rows, with a link that counts the rest. The infos of
 * the drawn outputs are read together, and tiles and chips get their output, info and click from
 * one helper. After a render, outputs that no strip has reported yet are reported as opened
 * inline. A click passes the output's id up through `onOpen`, while the link calls it without one.
 */
import { useEffect } from 'react';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import { hasPicture, outputKind } from '../../../main/conversation/files/conversation-files.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import { OutputChip } from './output-chip.tsx';
import { useOutputInfo } from './output-reads.ts';
import { OutputThumb } from './output-thumb.tsx';
import styles from './outputs.module.css';

const OUTPUTS_SHOWN = 6;

/** The outputs that were reported as seen: each counts once, however often it is drawn. */
const counted = new Set<string>();

interface OutputStripProps {
  sessionId: string;
  outputs: readonly AgentOutput[];
  /** Without an id, all the files are asked for. */
  onOpen: (outputId?: string) => void;
  label?: string;
}

/** The files under a message: those with a picture in one row, the others in a second. */
export function OutputStrip(props: OutputStripProps) {
  // The hooks sit in `Strip`, so a message without files starts no read; the `false` that is left
  // draws nothing.
  return props.outputs.length > 0 && <Strip {...props} />;
}

function Strip({ sessionId, outputs, onOpen, label = t('files.made.by-message') }: OutputStripProps) {
  const { agents } = useApi();
  // Of nine outputs six are drawn and read, and the link below counts the other 3.
  const shown = outputs.slice(0, OUTPUTS_SHOWN);
  const infos = useOutputInfo(sessionId, shown);
  const tiles = shown.filter((output) => hasPicture(outputKind(output)));
  const chips = shown.filter((output) => !tiles.includes(output));

  // Without a dependency list this runs after each render, and `counted` keeps that from repeating
  // a report. The id is added without waiting for the call, so a report that failed isn't sent
  // again.
  useEffect(() => {
    for (const { id } of shown) {
      if (!counted.has(id)) agents.outputs.opened(sessionId, id, 'inline').catch(() => {});
      counted.add(id);
    }
  });

  function inputsOf(output: AgentOutput) {
    function open() {
      onOpen(output.id);
      // Only an image also sends the 'preview' act. Its failure is dropped, since `onOpen` has
      // already run by then.
      if (outputKind(output) === 'image') agents.outputs.act(sessionId, output.id, 'preview').catch(() => {});
    }
    return { output, info: infos[output.id], onOpen: open };
  }

  return (
    <fieldset className={styles.strip} aria-label={label}>
      <div className={styles.row}>
        {tiles.map((output) => (
          <OutputThumb key={output.id} sessionId={sessionId} {...inputsOf(output)} />
        ))}
      </div>
      <div className={styles.row}>
        {chips.map((output) => (
          <OutputChip key={output.id} {...inputsOf(output)} />
        ))}
      </div>
      {outputs.length > shown.length && (
        <Button kind="link" size="small" onClick={() => onOpen()}>
          {t('work.tray.more', { count: outputs.length - shown.length })}
        </Button>
      )}
    </fieldset>
  );
}
