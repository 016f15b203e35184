/*
 * Shows one view of the memory at a time, below a control that switches between them. The import
 * takes the place of the whole page until it is done, and the chosen view outlasts it because its
 * state is held here.
 */
import { useState } from 'react';
import { MEMORY_IMPORT_EXPORT } from '../../../main/account/feature-flags.ts';
import { MEMORY_VIEWS, type MemoryView } from '../../../main/library/settings/ai-memory.ts';
import { SegmentedControl } from '../../kit/controls/segmented-control.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { ImportFlow } from './import/import-flow.tsx';
import { TransferGroup } from './import/transfer-group.tsx';
import { MemoryTab } from './memory-tab.tsx';
import { TAB_LABEL } from './tab-label.ts';

const TABS = MEMORY_VIEWS.map((value) => ({ value, label: TAB_LABEL[value] }));

/** What the product AI remembers of the user. */
export function MemoryPageView() {
  // A flag that isn't set counts as off.
  const transfer = useExperiments().flags[MEMORY_IMPORT_EXPORT] === true;
  const [view, setView] = useState<MemoryView>('about');
  const [importing, setImporting] = useState(false);
  // Must stay below the hooks, which React needs in the same order on every render.
  if (importing) return <ImportFlow onDone={() => setImporting(false)} />;
  return (
    <>
      <SegmentedControl label={t('noriva-ai.memory.title')} options={TABS} value={view} onChange={setView} />
      <MemoryTab key={view} view={view} transfer={transfer} />
      {transfer && <TransferGroup onImport={() => setImporting(true)} />}
    </>
  );
}
