/*
 * Shows one notice with its title, the first line of the dictated words where its kind calls for
 * them, and a button for each action that is possible. The title and actions are there at once,
 * while the words are fetched from the history and appear when they come. A pressed button goes
 * through act to the bridge.
 */
import { useEffect, useState } from 'react';
import type { DictationState } from '../../../main/dictation/dictation-state.ts';
import { useBar } from '../bar.ts';
import { t } from '../translator.ts';
import { unanswered } from '../waiting.ts';
import styles from './messages.module.css';
import { ACTION_LABEL, act, actionsOf, firstLine, NOTICES } from './notices.ts';

/** Each notice is given a component of its own, so that the text of an earlier one has nowhere to arrive. */
export function Notice({ notice }: { notice: NonNullable<DictationState['notice']> }) {
  const { bridge } = useBar();
  const { kind, historyId } = notice;
  const { title, showsText } = NOTICES[kind];
  const actions = actionsOf(notice);
  // Empty until the words have come, and an empty line isn't drawn.
  const [line, setLine] = useState('');

  useEffect(() => {
    // Words are asked for only when the kind shows them and there is a row in the history to read.
    if (!showsText || !historyId) return;
    // A missing text becomes an empty one, which leaves the title standing alone.
    unanswered(bridge.historyText(historyId).then((text) => setLine(firstLine(text ?? ''))));
  }, [bridge, showsText, historyId]);

  return (
    <div className={styles.message} role="status" data-raised data-hit>
      <div className={styles.words}>
        <p>{t(`dictation-bar.notice.${title}`)}</p>
        {line && <p className={styles.dictated}>{line}</p>}
      </div>
      {actions.length > 0 && (
        <div className={styles.actions}>
          {actions.map((action) => (
            <button
              key={action}
              type="button"
              className={styles.action}
              onClick={() => unanswered(act(bridge, action, historyId))}
            >
              {t(ACTION_LABEL[action])}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
