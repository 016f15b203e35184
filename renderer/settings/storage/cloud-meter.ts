import type { AudioState } from '../../../main/library/records/meeting-audio.ts';
import { formatBytes } from '../../kit/formats/time.ts';
import { t } from '../../kit/translator.ts';

export interface CloudMeter {
  label: string;
  level: 'normal' | 'near' | 'full' | 'unlimited';
  /** Absent where there is no limit. */
  percent?: number;
}

/** From here on, one should know. */
const NEAR_PERCENT = 80;

/** How much of the account's cloud storage is used. */
export function cloudMeter({ used, limit, full }: NonNullable<AudioState['cloud']>): CloudMeter {
  const label =
    limit === null
      ? t('storage.used', { used: formatBytes(used) })
      : t('storage.used-of', { used: formatBytes(used), limit: formatBytes(limit) });
  if (full) return { label, level: 'full', percent: 100 };
  if (limit === null) return { label, level: 'unlimited' };
  const percent = limit > 0 ? Math.min(100, (100 * used) / limit) : 0;
  return { label, level: percent >= NEAR_PERCENT ? 'near' : 'normal', percent };
}
