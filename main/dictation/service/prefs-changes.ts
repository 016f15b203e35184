/** Changes of the preferences, from the person and from their account, and what has to follow each. */
import type { AccountDictationSettings } from '../../account/dictation/account-settings.ts';
import type { DictationPrefs } from '../dictation-prefs.ts';
import type { PrefsChanged } from '../dictation-settings.ts';
import { dictationKeyHolding } from '../keys/dictation-keys.ts';
import { isSameValue } from '../prefs/prefs-store.ts';
import type { OpenDictation } from './open-dictation.ts';
import type { DictationServiceDeps } from './service-deps.ts';

const TAKEN = { kind: 'taken' } as const;

export function createPrefsChanges(deps: DictationServiceDeps, opened: () => OpenDictation | undefined) {
  const { platform, prefs, onMenu } = deps;
  const shown = () => opened()?.prefs() ?? prefs.get();

  function setPrefs(patch: Partial<DictationPrefs>): PrefsChanged {
    const needsRing = patch.ring?.enabled || patch.ringAutoSend !== undefined;
    if (patch.ringGestures || (needsRing && !deps.ringAllowed()))
      throw new Error('Ring input is unavailable');
    const open = opened();
    open?.keys.resume();

    const before = prefs.get();
    const { next, problem } = prefs.validate(patch, (id, accelerator) => {
      const isOurs = dictationKeyHolding({ ...before, ...patch }, accelerator, platform, id);
      const held = isOurs ? TAKEN : deps.shortcutProblem(accelerator);
      return held && { kind: 'shortcut', id, problem: held };
    });
    if (problem) return { prefs: shown(), problem };
    const refused = open?.keys.moveShortcuts(before, next);
    if (refused) return { prefs: shown(), problem: { kind: 'shortcut', id: refused, problem: TAKEN } };

    const setsHistoryDays = patch.historyDays !== undefined;
    try {
      prefs.commit(next, setsHistoryDays ? open?.owner : undefined);
    } catch (failure) {
      open?.keys.moveShortcuts(next, before);
      throw failure;
    }
    if (open) follow(open, before, next);
    if (setsHistoryDays) open?.prune();
    onMenu();
    return { prefs: shown() };
  }

  function follow({ ring, keys }: OpenDictation, before: DictationPrefs, next: DictationPrefs): void {
    if (!isSameValue(before.ring, next.ring)) ring.connection.sync();
    ring.autoSend.sync();
    if (!isSameValue([before.toggle, before.hold], [next.toggle, next.hold])) keys.pushKeys();
  }

  function applyAccount(owner: string, settings: Partial<AccountDictationSettings>): void {
    const before = prefs.get();
    const daysBefore = prefs.historyDays(owner);
    const { next, problem } = prefs.validate(settings);
    if (problem) return;
    prefs.commit(next, owner);
    if (!isSameValue(before, next)) onMenu();
    // The account is read again and again, mostly to no news, and a pruning reads the whole history.
    const open = opened();
    if (open?.owner === owner && prefs.historyDays(owner) !== daysBefore) open.prune();
  }

  return { setPrefs, applyAccount };
}
