/*
 * Reads tasks, contacts and people together and turns them into at most two sections of the bell.
 * Without phase4 nothing is requested and there are no sections; the same holds until a first read
 * has brought data.
 */
import { instantOf } from '../../main/base/values/instants.ts';
import { useApi } from '../kit/api.tsx';
import { useAsync } from '../kit/data/use-cached.ts';
import { useContextLayer } from '../kit/status/context-layer.ts';
import type { BellSection } from './bell-section.ts';
import { ContactRequests } from './contact-requests.tsx';
import { SharedTasks } from './shared-tasks.tsx';

/** What other accounts send: tasks first, then the wish to be connected. */
export function useContactsSections(openedAt: number): BellSection[] {
  const { contacts, people } = useApi();
  const { phase4 } = useContextLayer();
  // The three lists come as one result: if one read fails, the whole read does, and no task is
  // drawn without the names it needs.
  const read = async () => {
    if (!phase4) return undefined;
    const [tasks, all, persons] = await Promise.all([contacts.tasks(), contacts.list(), people.list()]);
    return { tasks, contacts: all, persons };
  };
  const known = useAsync(read, `contacts-sections:${phase4}`, ['people', 'todos']).data;
  if (!known) return [];

  const { tasks } = known;
  const requests = known.contacts.filter(
    ({ status, direction }) => status === 'pending' && direction === 'incoming',
  );
  // An empty list gives no section, hence no bare heading. A task whose time can't be read counts
  // as 0 and is never news.
  return [
    ...(tasks.length > 0
      ? [
          {
            id: 'shared-tasks',
            news: tasks.some(({ createdAt }) => (instantOf(createdAt) ?? 0) > openedAt),
            content: (close: () => void) => <SharedTasks {...known} close={close} />,
          },
        ]
      : []),
    // A request says nothing of its time: it stays news until it is answered.
    ...(requests.length > 0
      ? [{ id: 'contact-requests', news: true, content: () => <ContactRequests requests={requests} /> }]
      : []),
  ];
}
