import { InlineEvent } from '../../../conversation/messages/events/inline-event.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { t } from '../../../kit/translator.ts';
import { useFeed } from '../feed-context.ts';
import type { EventRow } from '../feed-rows.ts';

export function EventLine({ event, at, unreached }: Omit<EventRow, 'kind' | 'key'>) {
  const { name: agent, actions } = useFeed();
  const failure = unreached && {
    text: t(
      unreached.error?.code === 'not_started' ? 'agent.turn.not-started' : 'agent.event.not-delivered',
      {
        agent,
      },
    ),
    control: (
      <Button kind="link" onClick={() => actions.redeliver(unreached.taskId)}>
        {t('common.try-again')}
      </Button>
    ),
  };
  return <InlineEvent event={event} at={at} failure={failure} />;
}
