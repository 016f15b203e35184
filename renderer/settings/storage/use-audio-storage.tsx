/** Where audio is kept and for how long, for every page that shows or changes it. */
import { type ReactNode, useRef, useState } from 'react';
import type {
  AudioChoices,
  AudioFreed,
  AudioRetention,
  AudioState,
} from '../../../main/library/records/meeting-audio.ts';
import { useApi } from '../../kit/api.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { useProblem } from '../../kit/data/late-failures.ts';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { formatBytes } from '../../kit/formats/time.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';

/**
 * The stored value 'both' has no choice of its own here; choiceOf folds it into 'cloud'.
 */
export type KeepChoice = 'cloud' | 'device' | 'none';

/** Anything in the cloud counts as kept there. */
export function choiceOf({ keepOn }: Pick<AudioChoices, 'keepOn'>): KeepChoice {
  return keepOn === 'both' ? 'cloud' : keepOn;
}

export const KEEP_LABEL: Record<KeepChoice, string> = {
  cloud: t('storage.keep.cloud'),
  device: t('storage.keep.device'),
  none: t('storage.keep.none'),
};

/**
 * The texts are looked up once, when the module loads. The Record type makes the compiler ask for
 * a label when a period is added.
 */
export const RETENTION_LABEL: Record<AudioRetention, string> = {
  forever: t('storage.retention.forever'),
  '1y': t('storage.retention.1y'),
  '30d': t('storage.retention.30d'),
};

export interface AudioStorage {
  stored: CachedRead<AudioState>;
  problem?: string;
  /** Asks before a change that deletes something. */
  confirmation: ReactNode;
  chooseKeepOn: (stored: AudioState, choice: KeepChoice) => void;
  chooseRetention: (stored: AudioState, period: AudioRetention) => Promise<void>;
  save: (change: Partial<AudioChoices>) => Promise<void>;
  setPrivacyMode: (on: boolean) => Promise<void>;
}

/**
 * What the open sheet asks about: keeping nothing, or a shorter period with the count and bytes it
 * would delete. Undefined means that no sheet is open.
 */
type Pending = 'none' | ({ period: AudioRetention } & AudioFreed);

/** With `privacy`, keeping nothing is the privacy mode: what was kept before comes back when it ends. */
export function useAudioStorage(privacy = false): AudioStorage {
  const { audio } = useApi().account;
  const stored = useSettingRead(SETTING_READS.audioStorage);
  const [pending, setPending] = useState<Pending>();
  const [problem, setProblem] = useProblem();
  /** What a period deletes is found out first: the answer may come when something else is being asked. */
  const newestQuestion = useRef(0);

  /** A choice belongs to the sign-in that it was seen under; an answer of an earlier window doesn't know it. */
  const generation = stored.status === 'ready' && !stored.stale ? stored.data.generation : undefined;

  // The way for every confirmed or direct write. The sheet and the old problem go first; a
  // rejected request and an answer that isn't ok count alike as failed. The reload runs in both
  // cases, so the page ends up showing what is stored.
  async function write(request: () => Promise<{ ok: boolean }>) {
    setPending(undefined);
    setProblem(undefined);
    const isSaved = await request().then(
      ({ ok }) => ok,
      () => false,
    );
    if (!isSaved) setProblem(t('storage.save-failed'));
    stored.reload();
  }

  const save = (change: Partial<AudioChoices>) => write(() => audio.set(change, generation));
  const setPrivacyMode = (on: boolean) => write(() => audio.setPrivacyMode(on, generation));

  function chooseKeepOn(current: AudioState, choice: KeepChoice) {
    // Compared as choices, not as stored values: with 'both' stored, picking 'cloud' changes
    // nothing and sends nothing.
    if (choice === choiceOf(current)) return;
    // Only 'cloud' is meant to get here: 'device' is offered just where it is already current, and
    // the line above has returned for it.
    if (choice !== 'none') return void save({ keepOn: 'both' });
    // Outdates a retention question that is still under way, so that its late answer can't replace
    // this sheet.
    newestQuestion.current++;
    setPending('none');
  }

  async function chooseRetention(current: AudioState, period: AudioRetention) {
    // Counted before the early return, so that going back to the current period also outdates the
    // question before it. With 'forever' stored, picking '30d' and then 'forever' makes 2 the
    // newest, and the answer to question 1 opens no sheet.
    const question = ++newestQuestion.current;
    if (period === current.retention) return;
    setProblem(undefined);
    // A rejection becomes undefined and is reported like an answer that isn't ok.
    const outcome = await audio.chooseRetention(period).catch(() => undefined);
    // Failures and a finished save are handled even if something else was asked since. Only
    // opening the sheet requires that this is still the newest question.
    if (!outcome?.ok) setProblem(t('storage.save-failed'));
    else if (outcome.value.status === 'unknown') setProblem(t('storage.retention.check-failed'));
    else if (outcome.value.status === 'saved') stored.reload();
    else if (question === newestQuestion.current)
      setPending({ period, count: outcome.value.count, bytes: outcome.value.bytes });
  }

  const cancel = () => setPending(undefined);
  // Confirming goes through write, which closes the sheet before it sends. Cancelling only clears
  // what is pending and sends nothing.
  const confirmation =
    pending === 'none' ? (
      <ConfirmSheet
        title={t('storage.none-confirm.title')}
        body={`${t('storage.none-confirm.body')} ${t('storage.none-confirm.loses')}`}
        confirm={t('storage.none-confirm.confirm')}
        onConfirm={() => (privacy ? setPrivacyMode(true) : save({ keepOn: 'none' }))}
        onCancel={cancel}
      />
    ) : pending ? (
      <ConfirmSheet
        {...retentionWords(pending)}
        confirm={t('common.delete')}
        onConfirm={() => save({ retention: pending.period })}
        onCancel={cancel}
      />
    ) : null;

  return { stored, problem, confirmation, chooseKeepOn, chooseRetention, save, setPrivacyMode };
}

/**
 * Builds the title and body of the deletion sheet; the period appears as its translated label, the
 * bytes as a formatted size.
 */
function retentionWords({ period: chosen, count, bytes }: { period: AudioRetention } & AudioFreed) {
  const period = RETENTION_LABEL[chosen];
  const body = t('storage.retention.confirm-body', { count, size: formatBytes(bytes), period });
  return {
    title: t('storage.retention.confirm-title', { period }),
    body: `${body} ${t('storage.retention.confirm-loses')}`,
  };
}
