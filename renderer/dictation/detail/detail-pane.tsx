import { useEffect, useState } from 'react';
import type { DictationHistoryRow } from '../../../main/dictation/dictation-history.ts';
import { useApi } from '../../kit/api.tsx';
import { isListed } from '../dictation-words.ts';
import type { RowActions } from '../use-row-actions.tsx';
import { EmptyDetail } from './empty-detail.tsx';
import { HistoryDetail } from './history-detail.tsx';

interface DetailPaneProps {
  id: string | undefined;
  /** Rises with every change of the history. */
  changes: number;
  isEmpty: boolean;
  actions: RowActions;
  onOpenSettings: () => void;
}

/** One dictation, which it reads by itself: the page can be at one that the list hasn't come to. */
export function DetailPane({ id, changes, isEmpty, actions, onOpenSettings }: DetailPaneProps) {
  const row = useDictation(id, changes);
  if (row === 'reading') return null;
  if (!row || !isListed(row)) return <EmptyDetail isEmpty={isEmpty} onOpenSettings={onOpenSettings} />;
  return <HistoryDetail row={row} actions={actions} />;
}

function useDictation(id: string | undefined, changes: number): DictationHistoryRow | 'reading' | null {
  const { history } = useApi().dictation;
  const [row, setRow] = useState<DictationHistoryRow | 'reading' | null>(id === undefined ? null : 'reading');

  // biome-ignore lint/correctness/useExhaustiveDependencies: every change is a reason to read again
  useEffect(() => {
    if (id === undefined) return;
    let isWanted = true;
    const show = (answer: DictationHistoryRow | null) => {
      if (isWanted) setRow(answer);
    };
    history.get(id).then(show, () => show(null));
    return () => {
      isWanted = false;
    };
  }, [history, id, changes]);
  return row;
}
