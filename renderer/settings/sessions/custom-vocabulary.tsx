/** The names and terms that transcription is told to expect, on all the account's devices. */
import { useState } from 'react';
import type { Vocabulary, VocabularyTerm } from '../../../main/library/settings/account-settings.ts';
import { useApi } from '../../kit/api.tsx';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { replaceById, taken, WriteRefused } from '../../kit/data/write-results.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';
import { InView } from '../rows/in-view.tsx';
import { ActionRow, Row, WideRow } from '../rows/row.tsx';
import { RowMenu } from '../rows/row-menu.tsx';
import { Alert, Note, Rows, Section } from '../rows/section.tsx';
import { TextEditor } from '../rows/text-editor.tsx';
import { refusalCopy, refusalOf } from './refusals.ts';
import { dropWord, leaveWord, wordsLeft } from './unsaved-words.ts';

/** The id of a word that the account hasn't confirmed yet. */
const DRAFT = 'draft:';
/**
 * Counts up for as long as the module lives, not per mount, so a page opened again doesn't give an
 * unconfirmed word an id used before: `draft:1`, then `draft:2`.
 */
let drafts = 0;

/** Of a new word when it has no id. */
interface Editing {
  id?: string;
  /** It couldn't be saved the last time. */
  left?: string;
  error?: string;
}

/**
 * Every write goes through `mutate`, which gets the change to show at once, the request to send
 * and, for a word that is added or renamed, how the saved word settles in the list. `edited` and
 * `removing` only hold which word has its editor or its question open. A failed read takes the
 * place of the list only while there is nothing to show.
 */
export function CustomVocabulary() {
  const { vocabulary } = useApi().account;
  const read = useSettingRead(SETTING_READS.vocabulary);
  const { shown, problem, mutate } = useOptimistic(read.data, read.set);
  const [edited, setEditing] = useState<Editing>();
  const [removing, setRemoving] = useState<string>();

  if (!shown)
    return read.status === 'error' ? (
      <ErrorNotice message={t('vocabulary.load-failed')} onRetry={read.reload} />
    ) : (
      <SettingsSkeleton />
    );
  // The functions declared below are hoisted, so TypeScript doesn't carry the check of `shown`
  // into them; `known` has the narrowed type.
  const known = shown;
  // Another device may have removed the word meanwhile.
  const isThere = edited?.id === undefined || known.terms.some(({ id }) => id === edited.id);
  const editing = isThere ? edited : undefined;

  const withTerms = (current: Vocabulary, terms: VocabularyTerm[]) => ({ ...current, terms });
  // Only a `WriteRefused` carries a code. Any other failure, as a lost connection, falls to the
  // default text of `refusalCopy`.
  const failed = (failure: unknown) =>
    refusalCopy(failure instanceof WriteRefused ? failure.code : undefined, known);

  function rename(id: string, term: string) {
    mutate({
      lane: `vocabulary:${id}`,
      change: (current) =>
        withTerms(
          current,
          current.terms.map((own) => (own.id === id ? { id, term } : own)),
        ),
      send: () => taken(vocabulary.rename(id, term)),
      settle: (current, saved) => withTerms(current, replaceById(current.terms, saved)),
      failed,
    });
  }

  async function add(term: string) {
    const id = `${DRAFT}${++drafts}`;
    // Kept before the request goes out and dropped only once it has succeeded. A failed word thus
    // stays among those left, and `begin` offers it again.
    leaveWord(term, term);
    const isSaved = await mutate({
      lane: `vocabulary:${id}`,
      change: (current) => withTerms(current, [...current.terms, { id, term }]),
      send: () => taken(vocabulary.add(term)),
      // A reading in between may have brought it already.
      settle: (current, saved) =>
        withTerms(current, [...current.terms.filter((own) => own.id !== saved.id), saved]),
      failed,
    });
    if (isSaved) dropWord(term);
  }

  function remove(id: string) {
    // Closes the question first; the row goes by the change below, not by the answer.
    setRemoving(undefined);
    const without = (current: Vocabulary) =>
      withTerms(
        current,
        current.terms.filter((own) => own.id !== id),
      );
    mutate({
      lane: `vocabulary:${id}`,
      change: without,
      send: () => vocabulary.remove(id),
      failed: t('vocabulary.remove-failed'),
    });
  }

  function begin() {
    // One that is on its way stands in the list.
    const left = [...wordsLeft.get().keys()].find((word) => known.terms.every(({ term }) => term !== word));
    setEditing({ left });
  }

  // Serves cancelling and saving alike: either way the word that was left has been dealt with and
  // mustn't be offered again.
  function end() {
    if (editing?.left !== undefined) dropWord(editing.left);
    setEditing(undefined);
  }

  function save(text: string) {
    if (!editing) return;
    const { id } = editing;
    // A new word has no id, so it is also held against the maximum. A renamed one is not, and may
    // match its own old spelling.
    const refusal = refusalOf(text, known, id);
    // The editor stays open with what was typed, and the left word isn't dropped, since `end`
    // hasn't run.
    if (refusal) return setEditing({ ...editing, error: refusalCopy(refusal, known) });
    // Must come before `add`. A left word saved unchanged is stored again under the same key
    // there, and an `end` after it would drop the word while its request is still under way.
    end();
    if (id === undefined) add(text);
    else rename(id, text);
  }

  const { terms, maxTerms, maxTermLength } = known;
  // Both halves are needed: with no editor open, `editing?.id` is undefined too.
  const isAdding = editing !== undefined && editing.id === undefined;
  // Called as a function, not rendered as a component: a component defined in here would be a new
  // type on each render, and React would mount the field afresh and lose the typed text.
  const editor = (initial: string, label: string) => (
    <WideRow>
      <TextEditor
        label={label}
        initial={initial}
        left={() => editing?.left}
        placeholder={t('vocabulary.placeholder')}
        maxLength={maxTermLength}
        error={editing?.error}
        onSave={save}
        onCancel={end}
      />
    </WideRow>
  );

  // Words on their way count towards the maximum, as they are among `terms`, but have no menu: the
  // account doesn't know their draft id yet.
  return (
    <Section
      label={t('vocabulary.title')}
      caption={t('vocabulary.title-count', { used: terms.length, max: maxTerms })}
    >
      <Rows>
        {terms.map(({ id, term }) =>
          editing?.id === id ? (
            <div key={id}>{editor(term, t('vocabulary.edit-word'))}</div>
          ) : (
            <Row key={id} title={term}>
              {!id.startsWith(DRAFT) && (
                <RowMenu label={term} onEdit={() => setEditing({ id })} onRemove={() => setRemoving(id)} />
              )}
            </Row>
          ),
        )}
        {terms.length === 0 && !editing && (
          <Row title={t('vocabulary.empty.title')} detail={t('vocabulary.empty.detail')} />
        )}
        {isAdding ? (
          editor('', t('vocabulary.new-word'))
        ) : terms.length >= maxTerms ? (
          <Row title={t('vocabulary.errors.full', { max: maxTerms })} />
        ) : (
          <ActionRow
            icon="plus"
            title={t('vocabulary.add')}
            disabled={editing !== undefined}
            onClick={begin}
          />
        )}
      </Rows>
      {problem && (
        <InView key={problem}>
          <Alert>{problem}</Alert>
        </InView>
      )}
      <Note>{t('vocabulary.note')}</Note>
      {removing !== undefined && (
        <ConfirmSheet
          title={t('vocabulary.remove.title')}
          body={t('vocabulary.remove.body')}
          confirm={t('common.remove')}
          onConfirm={() => remove(removing)}
          onCancel={() => setRemoving(undefined)}
        />
      )}
    </Section>
  );
}
