import { users } from '../../../main/account/back-end/users.ts';
import { isRecord } from '../../../main/conversation/stored-values.ts';
import type { Serve } from './back-end.ts';

export function serveSettings(serve: Serve): void {
  serve(users.getUserSettings, ({ account }) => account.settings);

  serve(users.patchSettingsExtras, ({ account, body }) => {
    const { extras } = account.settings;
    const changes = Object.entries(body.extras).map(([key, value]) => [
      key,
      key === 'learnDesktop' ? joined(extras[key], value) : value,
    ]);
    account.settings.extras = { ...extras, ...Object.fromEntries(changes) };
    return account.settings;
  });
}

/** First steps once done stay done: each computer sends only what the account lacks. */
function joined(kept: unknown, added: unknown): unknown {
  if (!isRecord(kept) || !isRecord(added)) return added;
  const members = Object.entries(added).map(([key, value]) => [key, joined(kept[key], value)]);
  return { ...kept, ...Object.fromEntries(members) };
}
