import { type ReactNode, useState } from 'react';
import type { DictationHistoryRow } from '../../main/dictation/dictation-history.ts';
import type { Anchor } from '../../main/shell/windows/window-records.ts';
import { useApi } from '../kit/api.tsx';
import { ConfirmSheet } from '../kit/layers/confirm-sheet.tsx';
import { t } from '../kit/translator.ts';
import { ROW_ACTIONS, type RowAction, rowMenu } from './dictation-words.ts';

export interface RowActions {
  /** The row whose menu is open. */
  menuFor?: string;
  run: (row: DictationHistoryRow, action: RowAction) => void;
  /** The menu at the pointer, or under a button. */
  show: (row: DictationHistoryRow, anchor?: Anchor) => void;
  /** What is asked before a dictation is deleted. */
  ui: ReactNode;
}

const ignore = () => {};

/** What can be done with a past dictation. The dictation bar tells of what the core couldn't do. */
export function useRowActions(): RowActions {
  const { window: own, dictation } = useApi();
  const { history } = dictation;
  const { useOriginal: originalOf } = history;
  const [menuFor, setMenuFor] = useState<string>();
  const [deleting, setDeleting] = useState<string>();

  async function copyOriginal(id: string) {
    const original = await originalOf(id);
    if (original) await navigator.clipboard.writeText(original);
  }

  function run({ id }: DictationHistoryRow, action: RowAction) {
    const actions: Record<RowAction, () => unknown> = {
      'paste-again': () => history.pasteAgain(id).catch(ignore),
      copy: () => history.copy(id).catch(ignore),
      'use-original': () => copyOriginal(id).catch(ignore),
      retry: () => history.retry(id, 'clipboard').catch(ignore),
      delete: () => setDeleting(id),
    };
    actions[action]();
  }

  async function show(row: DictationHistoryRow, anchor?: Anchor) {
    setMenuFor(row.id);
    const chosen = await own.showMenu(rowMenu(row), anchor).catch(ignore);
    setMenuFor((open) => (open === row.id ? undefined : open));
    const action = ROW_ACTIONS.find((id) => id === chosen);
    if (action) run(row, action);
  }

  const ui = deleting !== undefined && (
    <ConfirmSheet
      title={t('dictation.delete.title')}
      body={t('dictation.delete.body')}
      confirm={t('dictation.delete.confirm')}
      onConfirm={() => {
        history.delete(deleting).catch(ignore);
        setDeleting(undefined);
      }}
      onCancel={() => setDeleting(undefined)}
    />
  );

  return { menuFor, run, show, ui };
}
