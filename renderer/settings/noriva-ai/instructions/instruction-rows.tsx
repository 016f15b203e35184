import type { InstructionCard } from '../../../../main/library/settings/account-settings.ts';
import { useApi } from '../../../kit/api.tsx';
import { SETTING_READS } from '../../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../../kit/data/use-cached.ts';
import { useOptimistic } from '../../../kit/data/use-optimistic.ts';
import { taken, WriteRefused } from '../../../kit/data/write-results.ts';
import { t } from '../../../kit/translator.ts';
import { RetryRow, SkeletonRow } from '../../rows/row.tsx';
import { InstructionRow } from './instruction-row.tsx';

interface InstructionRowsProps {
  /** Summaries can be given instructions too. */
  summary: boolean;
  clearOnly: boolean;
}

/** What the user told the product AI about how to answer, and how to write summaries. */
export function InstructionRows({ summary, clearOnly }: InstructionRowsProps) {
  const { instructions } = useApi().account;
  const { data, status, set, reload } = useSettingRead(SETTING_READS.instructions);
  const { shown, mutate } = useOptimistic(data, set);
  if (status === 'error') return <RetryRow text={t('noriva-ai.instructions.load-failed')} onRetry={reload} />;
  const cards: InstructionCard[] = summary ? ['chat', 'summary'] : ['chat'];
  if (!shown) return cards.map((card) => <SkeletonRow key={card} />);

  function save(card: InstructionCard, text: string, explain: (problem: string) => void): Promise<boolean> {
    return mutate({
      change: (texts) => ({ ...texts, [card]: text }),
      send: () => taken(instructions.set(card, text)),
      settle: (texts, written) => ({ ...texts, [card]: written }),
      lane: `noriva-ai:instructions:${card}`,
      failed(failure) {
        const problem = problemOf(failure);
        explain(problem);
        return problem;
      },
    });
  }

  return cards.map((card) => (
    <InstructionRow
      key={card}
      card={card}
      text={shown[card]}
      clearOnly={clearOnly}
      onSave={(text, explain) => save(card, text, explain)}
    />
  ));
}

function problemOf(failure: unknown): string {
  const isRefused = failure instanceof WriteRefused && failure.code === 'NOT_IN_BETA';
  return t(isRefused ? 'noriva-ai.not-in-beta' : 'vocabulary.errors.save-unavailable');
}
