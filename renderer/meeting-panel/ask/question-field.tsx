/*
 * Shows the open field with its suggestions, files and send button, and closes Ask when the window
 * loses the focus with nothing written or pasted. The parts share the draft and the file store of
 * ask, and each way of asking ends in askQuestion, which turns the stage to a card and so takes
 * the field away.
 */
import { type ReactNode, useEffect } from 'react';
import { useStore } from '../../kit/data/store.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../bridge.ts';
import { Disc } from '../controls/disc.tsx';
import { FileStrip } from './file-strip.tsx';
import styles from './floating-ask.module.css';
import type { PanelAsk } from './panel-ask.ts';
import { QuestionInput } from './question-input.tsx';

/**
 * Each text is the label and, translated, the question itself. It is asked in place of the draft,
 * which is then emptied, and pasted files go with it.
 */
const SUGGESTIONS = [
  { icon: 'sparkles', text: 'meeting-helper.ask-unstuck' },
  { icon: 'chat', text: 'meeting-helper.ask-asked-of-me' },
  { icon: 'clock', text: 'meeting-helper.ask-recap' },
] as const;

/** The open field, under three questions that are often asked. */
export function QuestionField({ ask, beside }: { ask: PanelAsk; beside: ReactNode }) {
  // The function returns its own cleanup, so the listeners go when the field does.
  useEffect(() => closeWhenLeftEmpty(ask), [ask]);
  const close = t('meeting-panel.close');

  return (
    <>
      <div className={styles.suggestions}>
        {SUGGESTIONS.map(({ icon, text }) => (
          <button key={text} type="button" className={styles.chip} onClick={() => ask.askQuestion(t(text))}>
            <Icon name={icon} />
            {t(text)}
          </button>
        ))}
      </div>
      <FileStrip files={ask.files} />
      <div className={styles.row}>
        <div className={styles.field}>
          <Icon name="noriva" />
          <QuestionInput
            focused
            ask={ask}
            placeholder={t('meeting-helper.ask-placeholder')}
            onEscape={ask.closeAsk}
          />
          <Send ask={ask} />
          <Disc icon="close" label={close} title={`${close} · Esc`} onClick={ask.closeAsk} />
        </div>
        {beside}
      </div>
    </>
  );
}

function Send({ ask }: { ask: PanelAsk }) {
  const draft = useStore(ask.draft);
  const { items } = useStore(ask.files.strip);
  // A file that is still being read is not in items yet, so with an empty draft there is no
  // button, though Enter already works.
  if (draft.trim() === '' && items.length === 0) return null;
  return (
    <Disc
      primary
      icon="arrowUp"
      label={t('meeting-helper.ask-send')}
      onClick={() => ask.askQuestion(draft)}
    />
  );
}

/** A press in the page takes the keys from the field, and so the focus from the window: that is not leaving. */
function closeWhenLeftEmpty(ask: PanelAsk): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let isPressed = false;
  for (const name of ['pointerdown', 'pointerup', 'pointercancel']) {
    // Capture on the window hears the press before an element's own handler could stop it.
    addEventListener(name, () => (isPressed = name === 'pointerdown'), { signal, capture: true });
  }
  // The first true value ends the chain: a press, a draft or a file, even one still being read,
  // keeps Ask open.
  addEventListener('blur', () => isPressed || ask.hasQuestion() || ask.closeAsk(), { signal });
  return () => listening.abort();
}
