/** The file that a step names, as a link that opens it. */
import { useState } from 'react';
import type { ReplyStep, StepFile } from '../../../main/conversation/steps/reply-step.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { t } from '../../kit/translator.ts';
import type { OnOpenFile } from './step-links.ts';
import styles from './step-row.module.css';

export function useStepFile(step: ReplyStep | undefined, onOpenFile: OnOpenFile | undefined) {
  const [failure, setFailure] = useState<string>();
  function open(path: string) {
    setFailure(undefined);
    onOpenFile?.(path).catch((error) => setFailure(failureText(error, t('agent.changes-pane.open-failed'))));
  }
  return { file: onOpenFile && step?.file, open, failure };
}

interface StepFileTextProps {
  text: string;
  file?: StepFile;
  onOpen: (path: string) => void;
}

/** A step's text with the file it names. Only a name that ends the text is surely the file's. */
export function StepFileText({ text, file, onOpen }: StepFileTextProps) {
  if (!file || !text.endsWith(file.shown)) return text;
  return (
    <>
      {text.slice(0, -file.shown.length)}
      {/* biome-ignore lint/a11y/useSemanticElements: in a real link or button the path could not be selected and copied */}
      <span
        role="link"
        tabIndex={0}
        className={styles.file}
        onClick={() => getSelection()?.toString() || onOpen(file.inShared)}
        onKeyDown={({ key }) => key === 'Enter' && onOpen(file.inShared)}
      >
        {file.shown}
      </span>
    </>
  );
}
