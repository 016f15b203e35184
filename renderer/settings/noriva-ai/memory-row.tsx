import type { MemoryPage } from '../../../main/library/settings/ai-memory.ts';
import { t } from '../../kit/translator.ts';
import { useMemoryPage } from '../memory/use-memory-page.ts';
import { PushRow } from '../rows/row.tsx';

export function MemoryRow({ onOpen }: { onOpen: () => void }) {
  const { page, failed } = useMemoryPage();
  return (
    <PushRow
      icon="people"
      title={t('noriva-ai.memory.title')}
      detail={failed ? t('noriva-ai.memory.load-failed') : summaryOf(page)}
      onOpen={onOpen}
    />
  );
}

/** A blank keeps the line's height until there is something to say. */
function summaryOf(page: MemoryPage | undefined): string {
  if (!page) return ' ';
  const { about, recent } = page;
  if (about.length + recent.length === 0) return t('noriva-ai.memory.empty');
  return t('noriva-ai.memory.counts', { count: about.length, recent: recent.length });
}
