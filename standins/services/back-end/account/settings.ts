/** The settings that an account's devices share. Most are extras: the back end keeps them and reads only a few. */
import type { AudioStorage, SettingsExtras } from '../../../../main/account/back-end/users.ts';
import { accountPatch, DICTATION_DEFAULTS } from '../../../../main/account/dictation/account-settings.ts';
import { isRecord } from '../../../../main/base/values/stored-values.ts';
import type { TodoCollection } from '../../../../main/library/settings/todo-settings.ts';
import type { Asked, Routes } from '../call.ts';

export const settingsRoutes = {
  'GET /users/settings': ({ account }) => account.settings,

  'PATCH /users/settings': (call) => {
    const { extras } = call.account.settings;
    // A sent key replaces the kept value as a whole, except learnDesktop, which is merged: with
    // one step kept and another sent, both remain.
    const changes = Object.entries(call.body.extras).map(([key, value]) => [
      key,
      key === 'learnDesktop' ? joined(extras[key], value) : value,
    ]);
    changeExtras(call, Object.fromEntries(changes));
    return call.account.settings;
  },

  /** With `fillOnly` a computer offers its own values to an account that has none yet. */
  'PUT /users/settings/dictation': (call) => {
    const kept = accountPatch(call.account.settings.extras.dictation);
    const sent = accountPatch(call.body);
    const isOffer = 'fillOnly' in call.body && call.body.fillOnly === true;
    // The later spread wins. If 7 history days are kept and 1 is sent, an offer results in 7 and a
    // plain change in 1. The defaults fill what neither side has.
    const dictation = { ...DICTATION_DEFAULTS, ...(isOffer ? { ...sent, ...kept } : { ...kept, ...sent }) };
    changeExtras(call, { dictation });
    return dictation;
  },

  'PUT /users/settings/inbox-collection': (call) => {
    // Has to be read before changeExtras, because the history records the values that applied
    // until now.
    const before = collectionOf(call);
    const until = call.stamp();
    const history = (['enabled', 'othersFollowUps'] as const).flatMap((key) => {
      // A setting that isn't sent, or is sent with the value it already has, adds nothing to the
      // history.
      const isChanged = call.body[key] !== undefined && call.body[key] !== before[key];
      return isChanged ? [{ key, was: before[key], until }] : [];
    });
    const collection = { ...before, ...call.body, history: [...before.history, ...history] };
    changeExtras(call, {
      inboxAutoCollectEnabled: collection.enabled,
      inboxShowOthersFollowUps: collection.othersFollowUps,
      inboxCollectionHistory: collection.history,
    });
    return collection;
  },

  'PUT /users/settings/audio-storage': (call): AudioStorage => {
    // Saved first and read back after, so the answer also holds a kept value that this request
    // didn't send. The defaults go into the answer only and aren't stored.
    changeExtras(call, call.body);
    const { audioKeepOn = 'both', audioRetention = 'forever' } = call.account.settings.extras;
    return { audioKeepOn, audioRetention };
  },
} satisfies Partial<Routes>;

/**
 * An account that never chose has collecting switched on and the follow-ups of others switched
 * off.
 */
function collectionOf({ account }: Asked): TodoCollection {
  const { inboxAutoCollectEnabled, inboxShowOthersFollowUps, inboxCollectionHistory } =
    account.settings.extras;
  return {
    enabled: inboxAutoCollectEnabled !== false,
    othersFollowUps: inboxShowOthersFollowUps === true,
    history: Array.isArray(inboxCollectionHistory) ? inboxCollectionHistory : [],
  };
}

/**
 * Merges only the top level: a nested value such as dictation is replaced whole, so callers pass
 * it complete.
 */
export function changeExtras({ account, stamp }: Asked, changes: SettingsExtras): void {
  account.settings = { ...account.settings, extras: { ...account.settings.extras, ...changes } };
  stamp();
}

/** First steps once done stay done: each computer sends only what the account lacks. */
function joined(kept: unknown, added: unknown): unknown {
  // The merge goes down only while both sides are records. Elsewhere the sent value wins, and kept
  // keys that weren't sent stay.
  if (!isRecord(kept) || !isRecord(added)) return added;
  const members = Object.entries(added).map(([key, value]) => [key, joined(kept[key], value)]);
  return { ...kept, ...Object.fromEntries(members) };
}
