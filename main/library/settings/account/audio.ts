/** Where the audio of meetings is kept, and for how long. A shorter time deletes recordings, so it is asked about. */
import type { QuarroApi } from '../../../account/back-end/back-end-client.ts';
import type { AudioStorage } from '../../../account/back-end/users.ts';
import { StaleSessionError } from '../../../account/sign-in/sign-in-errors.ts';
import type { LocalStore } from '../../../account/stores/local-store.ts';
import { oneOf, present } from '../../../base/values/stored-values.ts';
import {
  AUDIO_KEEP_ON,
  AUDIO_RETENTION,
  type AudioChoices,
  type AudioRetention,
  type AudioState,
  type RetentionOutcome,
} from '../../records/meeting-audio.ts';
import { type Chained, type StillCurrent, written } from '../write-chain.ts';

/** The mark that holds where audio was kept before the privacy mode. */
const BEFORE_PRIVACY_MODE = 'audio:before-privacy-mode';
/**
 * Leaves out "none", so turning the privacy mode off cannot bring back a state in which nothing is
 * kept.
 */
const RESTORABLE = ['both', 'cloud', 'device'] as const;
/** The higher, the shorter. */
const RETENTION_ORDER: Record<AudioRetention, number> = { forever: 0, '1y': 1, '30d': 2 };

export interface AudioSettingsDeps {
  api: QuarroApi;
  chained: Chained;
  generation: () => number;
  store: () => Promise<Pick<LocalStore, 'marks' | 'saveMark'>>;
}

export function createAudioSettings({ api, chained, generation, store }: AudioSettingsDeps) {
  const read = () => api.getSettingsExtras().then(audioChoicesOf);
  // A failure becomes null, which `get` passes on and `chooseRetention` answers with "unknown".
  const readBreakdown = () => api.getAudioStorageBreakdown().catch(() => null);
  // A field that is not given is dropped from the request, so changing the retention leaves the
  // place as it is.
  const write = ({ keepOn, retention }: Partial<AudioChoices>) =>
    api.setAudioStorage(present({ audioKeepOn: keepOn, audioRetention: retention })).then(audioChoicesOf);

  async function get(): Promise<AudioState> {
    const begun = generation();
    const [choices, breakdown, cloud] = await Promise.all([
      read(),
      readBreakdown(),
      api.getCloudStorage().catch(() => null),
    ]);
    // The three answers may have come in under different sessions, so they are thrown away
    // together if it changed. Of the three, only a failed read of the choices makes the whole call
    // fail.
    if (generation() !== begun) throw new StaleSessionError();
    return { generation: begun, ...choices, breakdown, cloud };
  }

  async function chooseRetention(
    period: AudioRetention,
    stillCurrent: StillCurrent,
  ): Promise<RetentionOutcome> {
    const { retention } = await read();
    stillCurrent();
    // From "1y" to "30d" is 2 over 1, so the breakdown is asked first. From "30d" to "forever" is
    // 0 over 2 and is saved at once.
    if (RETENTION_ORDER[period] > RETENTION_ORDER[retention]) {
      const freed = (await readBreakdown())?.freeable?.[period];
      stillCurrent();
      // No entry for the period means the loss cannot be told, so nothing is saved. Only a count
      // of exactly 0 goes through without asking.
      if (!freed) return { status: 'unknown' };
      if (freed.count !== 0) return { status: 'confirm', count: freed.count, bytes: freed.bytes };
    }
    return { status: 'saved', ...(await write({ retention: period })) };
  }

  async function keepNothing(stillCurrent: StillCurrent): Promise<AudioChoices> {
    const { keepOn } = await read();
    const marks = await store();
    // Checked after the last wait before the mark is written, so the mark cannot come from a user
    // who has since left.
    stillCurrent();
    // When the mode is on already, "none" was read, and storing it would lose the earlier choice.
    if (keepOn !== 'none') marks.saveMark(BEFORE_PRIVACY_MODE, keepOn);
    return write({ keepOn: 'none' });
  }

  async function keepAsBefore(stillCurrent: StillCurrent): Promise<AudioChoices> {
    const before = (await store()).marks().get(BEFORE_PRIVACY_MODE);
    stillCurrent();
    // Without a usable mark the audio is kept in both places.
    return write({ keepOn: oneOf(RESTORABLE, before) ?? 'both' });
  }

  return {
    get,
    // `askedUnder` is the generation the user saw when choosing, as given by `get`. The change is
    // refused if another one is current by now.
    set: (change: Partial<AudioChoices>, askedUnder?: number) =>
      written(chained(() => write(change), askedUnder)),
    chooseRetention: (period: AudioRetention) =>
      written(chained((stillCurrent) => chooseRetention(period, stillCurrent))),
    setPrivacyMode: (on: boolean, askedUnder?: number) =>
      written(chained(on ? keepNothing : keepAsBefore, askedUnder)),
  };
}

/**
 * Missing or unknown values become "both" and "forever", the choice that deletes nothing.
 */
export function audioChoicesOf({ audioKeepOn, audioRetention }: Partial<AudioStorage>): AudioChoices {
  return {
    keepOn: oneOf(AUDIO_KEEP_ON, audioKeepOn) ?? 'both',
    retention: oneOf(AUDIO_RETENTION, audioRetention) ?? 'forever',
  };
}
