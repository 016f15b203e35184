/** Whether somebody is looking at this window: it is shown, it has the focus, and the user isn't away. */
import { useCallback, useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ReadState } from '../../../main/library/records/library-session.ts';
import { useApi } from '../api.tsx';
import { followState } from '../status/core-state.ts';

interface Presence {
  /** Absent until the core has answered. */
  idle?: boolean;
  listeners: Set<() => void>;
}

const presences = new WeakMap<BridgeObject, Presence>();

/** Asked for once, and followed for as long as the page lives. */
function presenceOf(api: BridgeObject): Presence {
  const known = presences.get(api);
  if (known) return known;
  const presence: Presence = { listeners: new Set() };
  presences.set(api, presence);
  const { idle, onChange } = api.presence;
  const get = () => idle().catch(() => presence.idle ?? false);
  followState({ get, onChange }, (isIdle) => {
    presence.idle = isIdle;
    for (const listener of presence.listeners) listener();
  });
  return presence;
}

export const visible = () => document.visibilityState === 'visible';
export const attending = () => visible() && document.hasFocus();

/** `unanswered` is what counts while the core hasn't said yet whether the user is away. */
export function usePresent(test: () => boolean, unanswered: boolean): boolean {
  const presence = presenceOf(useApi());

  const subscribe = useCallback(
    (listener: () => void) => {
      presence.listeners.add(listener);
      window.addEventListener('focus', listener);
      window.addEventListener('blur', listener);
      document.addEventListener('visibilitychange', listener);
      return () => {
        presence.listeners.delete(listener);
        window.removeEventListener('focus', listener);
        window.removeEventListener('blur', listener);
        document.removeEventListener('visibilitychange', listener);
      };
    },
    [presence],
  );

  return useSyncExternalStore(
    subscribe,
    () => test() && (presence.idle === undefined ? unanswered : !presence.idle),
  );
}

export function useWindowAttending(): boolean {
  return usePresent(attending, true);
}

export function useWindowShown(): boolean {
  return usePresent(visible, true);
}

/**
 * Marks a conversation read through its newest reply while somebody reads its end. `stillInView` is asked last, for
 * a screen that may have scrolled since it was drawn.
 */
export function useMarkRead(
  sessionId: string,
  { replyAt, unread }: ReadState,
  inView: boolean,
  stillInView: () => boolean = () => true,
) {
  const { library } = useApi();
  const attended = usePresent(attending, false);
  const isStillInView = useEffectEvent(stillInView);
  useEffect(() => {
    if (!attended || !inView || !unread || !replyAt || !isStillInView()) return;
    library.markRead(sessionId, replyAt).catch(() => {});
  }, [library, attended, inView, unread, sessionId, replyAt]);
}
