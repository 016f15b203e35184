import type { TaskShare } from '../../../main/library/todos/todo.ts';
import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { LinkRow } from '../../kit/lists/link-rows.tsx';
import { t } from '../../kit/translator.ts';

/** Whom a to-do was shared with, and what became of it. */
export function SharedRow({ share }: { share: TaskShare }) {
  const { people } = useApi();
  const persons = useAsync(() => people.list(), 'shared-row-people', ['people']).data;
  const recipient = persons?.find(({ id }) => id === share.recipientPersonId);
  const name = recipient?.displayName ?? t('share.a-contact');
  const status = t(`share.status.${share.status}`);
  return <LinkRow icon="share" title={t('share.row', { name, status })} />;
}
