/*
 * Turns the used bytes and an optional limit into the label, level and percent of a usage bar.
 */
import type { AudioState } from '../../../main/library/records/meeting-audio.ts';
import { formatBytes } from '../../kit/formats/time.ts';
import { t } from '../../kit/translator.ts';
import { type UsageLevel, WARN_AT_PERCENT } from '../../kit/usage/ai-usage.ts';

export interface CloudMeter {
  label: string;
  level: UsageLevel;
  /** Absent where there is no limit. */
  percent?: number;
}

/** How much of the account's cloud storage is used. */
export function cloudMeter({ used, limit, full }: NonNullable<AudioState['cloud']>): CloudMeter {
  const label =
    limit === null
      ? t('storage.used', { used: formatBytes(used) })
      : t('storage.used-of', { used: formatBytes(used), limit: formatBytes(limit) });
  // The full flag decides before the limit does: 5 bytes without a limit still give "out" and 100.
  if (full) return { label, level: 'out', percent: 100 };
  if (limit === null) return { label, level: 'ok' };
  // A limit of 0 gives 0 instead of a division by it, and 1200 of 1000 is cut from 120 to 100.
  const percent = limit > 0 ? Math.min(100, (100 * used) / limit) : 0;
  return { label, level: percent >= WARN_AT_PERCENT ? 'warn' : 'ok', percent };
}
