/** What a pushed notice asks the application to read again. */
import type { ChatEvent, DataSyncEvent } from '../../chat/live-event.ts';
import type { ListKind } from '../library-operations.ts';

export interface SyncPlan {
  /** Sessions that are gone. */
  forget?: string[];
  lists?: ListKind[];
  /** Sessions whose logs changed. */
  chats?: string[];
  /** A session that may be the main chat. */
  mainChat?: string;
  devices?: true;
  settings?: true;
  people?: true;
}

const PLANS = new Map<string, SyncPlan>([
  ['inbox_items', { lists: ['todos'] }],
  ['base-files', { lists: ['files'] }],
  ['item_tags', { lists: ['tags'] }],
  ['desktop_devices', { devices: true }],
  ['settings', { settings: true }],
  ['persons', { people: true }],
]);

/** What to read anew for a topic; nothing for one of which this application keeps nothing. */
export function planFor(event: ChatEvent | DataSyncEvent): SyncPlan | undefined {
  if (event.type === 'chat') return { lists: ['sessions'], chats: [event.sessionId] };
  return event.topic === 'sessions' ? sessionsPlan(event) : PLANS.get(event.topic);
}

function sessionsPlan({ action, resourceId }: DataSyncEvent): SyncPlan {
  const lists: ListKind[] = ['sessions'];
  if (action === 'events-appended') return resourceId ? { chats: [resourceId] } : {};
  if (action === 'read' || !resourceId) return { lists };
  if (action === 'updated') return { lists, chats: [resourceId], mainChat: resourceId };
  if (action === 'deleted') return { lists, forget: [resourceId] };
  return { lists, mainChat: resourceId };
}
