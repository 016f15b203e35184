import { useSyncExternalStore } from 'react';
import type { LivePanelUpdate } from '../../../main/live/live-meeting.ts';
import { createStore, useStore } from '../../kit/data/store.ts';
import { page } from '../page.ts';
import { AT_THE_START, countNew, type Reader, type ReaderView, type Tab } from './reader.ts';

/** A page that loaded after its meeting has ended never had a reader for it. */
const NO_READER = createStore(AT_THE_START);

export const useView = (reader: Reader | undefined): ReaderView => useStore(reader?.view ?? NO_READER);

export function useTab(reader: Reader | undefined): Tab {
  const { subscribe, get } = reader?.view ?? NO_READER;
  return useSyncExternalStore(subscribe, () => get().tab);
}

/** The last update, if it is this meeting's. */
export function useLive(meetingId: string | undefined): LivePanelUpdate | undefined {
  const update = useStore(page.live);
  return update?.meetingId === meetingId ? update : undefined;
}

export function useNewLines(seen: ReadonlySet<string> | undefined): number {
  return useSyncExternalStore(page.live.subscribe, () => countNew(page.live.get()?.lines ?? [], seen));
}
