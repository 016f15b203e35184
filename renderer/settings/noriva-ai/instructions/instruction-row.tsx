import { useState } from 'react';
import {
  INSTRUCTIONS_MAX_LENGTH,
  type InstructionCard,
} from '../../../../main/library/settings/account-settings.ts';
import type { MenuEntry } from '../../../../main/shell/windows/window-records.ts';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { ConfirmSheet } from '../../../kit/layers/confirm-sheet.tsx';
import { language, t } from '../../../kit/translator.ts';
import { MoreButton } from '../../rows/more-button.tsx';
import { IconDisc, WideRow } from '../../rows/row.tsx';
import { TextEditor } from '../../rows/text-editor.tsx';
import styles from './instruction-row.module.css';
import {
  dropInstructions,
  leftInstructions,
  saveInstructions,
  writeInstructions,
} from './unsaved-instructions.ts';

interface InstructionRowProps {
  card: InstructionCard;
  text: string;
  /** The text can only be taken away. */
  clearOnly: boolean;
  /** Answers whether the text was saved, and tells a page that is still there why not. */
  onSave: (text: string, explain: (problem: string) => void) => Promise<boolean>;
}

type Stage =
  | { kind: 'showing'; error?: string }
  | { kind: 'confirming' }
  /** With why it couldn't be saved. */
  | { kind: 'editing'; error?: string };

export function InstructionRow({ card, text, clearOnly, onSave }: InstructionRowProps) {
  const left = () => leftInstructions(card, text);
  const [stage, setStage] = useState<Stage>(() => ({
    kind: clearOnly || left() === undefined ? 'showing' : 'editing',
  }));
  const title = t(`noriva-ai.instructions.${card}.title`);
  const show = () => setStage({ kind: 'showing' });
  const edit = () => setStage({ kind: 'editing' });

  function save(changed: string) {
    show();
    void saveInstructions(card, { text: changed, over: text }, () =>
      onSave(changed, (error) => setStage({ kind: 'editing', error })),
    );
  }

  function cancel() {
    dropInstructions(card);
    show();
  }

  function clear() {
    show();
    void onSave('', (error) => setStage({ kind: 'showing', error }));
  }

  if (stage.kind === 'editing')
    return (
      <WideRow title={title}>
        <TextEditor
          multiline
          allowEmptySave
          label={title}
          initial={text}
          left={left}
          onWrite={(changed) => writeInstructions(card, { text: changed, over: text })}
          placeholder={t(`noriva-ai.instructions.${card}.placeholder`)}
          maxLength={INSTRUCTIONS_MAX_LENGTH}
          error={stage.error}
          onSave={save}
          onCancel={cancel}
        />
      </WideRow>
    );

  return (
    <div className={styles.row}>
      <IconDisc name={card === 'chat' ? 'chat' : 'notes'} />
      {text ? (
        <>
          <button type="button" className={styles.text} disabled={clearOnly} onClick={edit}>
            <b>{title}</b>
            <small>{text}</small>
          </button>
          <MoreButton
            name={title}
            items={clearOnly ? [CLEAR] : [EDIT, { separator: true }, CLEAR]}
            onChoose={(id) => (id === 'edit' ? edit() : setStage({ kind: 'confirming' }))}
          />
        </>
      ) : (
        <>
          <span className={styles.text}>
            <b>{title}</b>
            <small>{t(`noriva-ai.instructions.${card}.empty`)}</small>
          </span>
          {!clearOnly && (
            <IconButton
              small
              icon="plus"
              label={t('noriva-ai.instructions.add', { name: title.toLocaleLowerCase(language) })}
              onClick={edit}
            />
          )}
        </>
      )}
      {stage.kind === 'showing' && stage.error && <InlineError>{stage.error}</InlineError>}
      {stage.kind === 'confirming' && (
        <ConfirmSheet
          title={t(`noriva-ai.instructions.${card}.clear-title`)}
          body={t(`noriva-ai.instructions.${card}.clear-body`)}
          confirm={t('noriva-ai.instructions.clear')}
          onCancel={show}
          onConfirm={clear}
        />
      )}
    </div>
  );
}

const EDIT: MenuEntry = { id: 'edit', label: t('common.edit') };
const CLEAR: MenuEntry = { id: 'clear', label: t('noriva-ai.instructions.clear-ellipsis') };
