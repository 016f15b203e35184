/** One list of a brief in edit mode. It keeps no text of its own: all that is typed goes to the proposal's sheet. */
import { useEffect, useLayoutEffect, useState } from 'react';
import { uuidv7 } from '../../../../main/base/identifiers.ts';
import type { BriefLine } from '../../../../main/conversation/proposals/proposals.ts';
import type { LineList } from '../../../../main/library/todos/todo-proposals.ts';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { useSame } from '../../../kit/data/use-same.ts';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { useLastWord } from '../../../kit/page/last-word.ts';
import { t } from '../../../kit/translator.ts';
import { addKey, queuedFor } from '../editing/edit-sheet.ts';
import { type SheetController, useSheet } from '../editing/sheet-controller.ts';
import { MOST } from '../rules/edit-rules.ts';
import styles from './brief-list.module.css';
import { LineField } from './line-field.tsx';

/**
 * `rev` has to be the revision that `lines` belong to: the sheet drops a list whose revision is
 * older than the one it knows.
 */
interface EditableListProps {
  sheet: SheetController;
  rev: number;
  list: LineList;
  heading: string;
  lines: readonly BriefLine[];
}

export function EditableList({ sheet, rev, list, heading, lines: given }: EditableListProps) {
  // The effects below depend on the identity of `lines`, so a list that is new by identity alone
  // would be told to the sheet again.
  const lines = useSame(given);
  const { fields } = useSheet(sheet);
  const [adding, setAdding] = useState(false);

  // Typing into a line that the sheet hasn't been told of is ignored, so the fields have to be
  // there before the user can reach them. Until then the inputs show the text of the proposal.
  useLayoutEffect(() => sheet.dispatch({ type: 'listRead', list, lines, rev }), [sheet, list, lines, rev]);
  // Before the fields are released, which takes back what wasn't sent.
  useLastWord(() => {
    // A blur sends only what differs from the saved or last queued wording, so going over all
    // lines queues just the changed ones.
    for (const { id } of lines) sheet.dispatch({ type: 'blur', key: id });
    void addTyped(sheet, list);
  });
  // Whatever is still unsent falls back to its committed wording and loses its error. Otherwise a
  // draft that is no longer on screen would keep `gate` at "unsaved" or "error", with no field
  // left to mend it in.
  useEffect(() => () => sheet.dispatch({ type: 'release', list }), [sheet, list]);

  return (
    <div className={styles.block}>
      <h3>{heading}</h3>
      <ul>
        {lines.map(({ id, text }) => (
          <li key={id} className={styles.line}>
            <LineField
              label={t('proposals.edit.line', { heading })}
              value={fields.get(id)?.draft ?? text}
              onType={(typed) => sheet.dispatch({ type: 'type', key: id, text: typed })}
              onLeave={() => sheet.dispatch({ type: 'blur', key: id })}
              onEnter={(field) => field.blur()}
              onEscape={(field) => {
                // The order matters: the blur that follows finds the draft already taken back and
                // sends nothing. The other way round, leaving the field would queue the words that
                // Escape was meant to drop.
                sheet.dispatch({ type: 'escape', key: id });
                field.blur();
              }}
            />
            <IconButton
              small
              icon="close"
              label={t('proposals.edit.remove', { text })}
              onClick={() => sheet.submit({ type: 'remove', id })}
            />
          </li>
        ))}
        {adding && <NewLine sheet={sheet} list={list} heading={heading} onEnd={() => setAdding(false)} />}
      </ul>
      {!adding && lines.length < MOST[list] && (
        <button type="button" className={styles.add} onClick={() => setAdding(true)}>
          <Icon name="plus" />
          {t('proposals.edit.add-line')}
        </button>
      )}
      {[...lines.map(({ id }) => id), addKey(list)].map((key) => {
        // Errors are read by the keys of this list and of its new line, so a refusal of the doer
        // or the folder doesn't show here.
        const error = fields.get(key)?.error;
        return error && <InlineError key={key}>{error}</InlineError>;
      })}
    </div>
  );
}

/** Answers whether the line was taken, or nothing where there is none. */
function addTyped(sheet: SheetController, list: LineList): Promise<boolean> | undefined {
  const text = sheet.get().fields.get(addKey(list))?.draft.trim();
  // The words stay in the draft until the edit is answered. Without this check, pressing Enter and
  // then leaving the field would add the same line twice.
  if (!text || queuedFor(sheet.get(), addKey(list))) return undefined;
  return sheet.submit({ type: 'add', list, id: `x-${uuidv7()}`, text });
}

type NewLineProps = Pick<EditableListProps, 'sheet' | 'list' | 'heading'> & { onEnd: () => void };

/** Leaving it adds the line as Enter does: a limit that was typed before a click on Start must go along. */
function NewLine({ sheet, list, heading, onEnd }: NewLineProps) {
  const key = addKey(list);
  const state = useSheet(sheet);

  function cancel() {
    sheet.dispatch({ type: 'escape', key });
    onEnd();
  }

  async function add() {
    // `addTyped` answers undefined for a queued line as well as for an empty one. Without this
    // return, leaving the field during the wait would count as empty and cancel, which clears the
    // words that a refusal should give back.
    if (queuedFor(sheet.get(), key)) return;
    const added = addTyped(sheet, list);
    // With nothing typed the field just closes. A refused line keeps it open, with its words still
    // in it.
    if (!added) cancel();
    else if (await added) onEnd();
  }

  return (
    <li className={styles.line}>
      <LineField
        autoFocus
        label={t('proposals.edit.new-line', { heading })}
        placeholder={t('proposals.edit.add-line')}
        value={state.fields.get(key)?.draft ?? ''}
        readOnly={queuedFor(state, key)}
        onType={(text) => sheet.dispatch({ type: 'type', key, text })}
        onLeave={add}
        onEnter={add}
        onEscape={cancel}
      />
    </li>
  );
}
