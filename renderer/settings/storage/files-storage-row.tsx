/*
 * Draws a button with the cloud storage meter, and a note once the storage is almost full or full.
 * The cached audio setting is read, cloudMeter turns its cloud part into level and percent, and
 * the level picks the note.
 */
import type { ChangeKind } from '../../../main/library/library-change.ts';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { UsageBar } from '../../kit/usage/usage-bar.tsx';
import { cloudMeter } from './cloud-meter.ts';
import styles from './files-storage-row.module.css';

const LIVE: readonly ChangeKind[] = ['settings', 'files'];

/**
 * The level 'ok' has no note, so the last line of the button is left out for it.
 */
const METER_NOTE = { ok: undefined, warn: t('storage.almost-full'), out: t('storage.full') };

/** The account's cloud storage at the head of its files. It leads to the settings that free some of it. */
export function FilesStorageRow({ onOpen }: { onOpen: () => void }) {
  // Until there is cloud data the meter is undefined: the button still shows its title and opens
  // the settings, with a bar at 0.
  const cloud = useSettingRead(SETTING_READS.audioStorage, LIVE).data?.cloud;
  const meter = cloud ? cloudMeter(cloud) : undefined;
  const title = t('storage.cloud-storage');
  const note = meter && METER_NOTE[meter.level];
  // An undefined percent, from a missing meter or a missing limit, sets data-empty, which keeps it
  // apart from a real 0 percent.
  return (
    <button type="button" className={styles.row} data-level={meter?.level} onClick={onOpen}>
      <span className={styles.line}>
        <Icon name="files" />
        <span className={styles.title}>{title}</span>
        {meter && <small>{meter.label}</small>}
        <Icon name="chevronRight" />
      </span>
      <span className={styles.bar} data-empty={meter?.percent === undefined || undefined}>
        <UsageBar percent={meter?.percent ?? 0} level={meter?.level} />
      </span>
      {note && <small>{note}</small>}
    </button>
  );
}
