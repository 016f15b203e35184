import { useState } from 'react';
import { instantOf } from '../../../../main/base/values/instants.ts';
import type { PersonSessionsPage } from '../../../../main/library/people/person.ts';
import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { useCached } from '../../../kit/data/use-cached.ts';
import { ErrorNotice } from '../../../kit/feedback/error-notice.tsx';
import { SettingsSkeleton } from '../../../kit/feedback/skeleton.tsx';
import { monthDay } from '../../../kit/formats/date-fields.ts';
import { formatDuration } from '../../../kit/formats/time.ts';
import { t } from '../../../kit/translator.ts';
import { ActionRow, PushRow } from '../../rows/row.tsx';
import { Rows, Section } from '../../rows/section.tsx';

const SESSIONS_SHOWN = 3;

interface PersonSessionsProps {
  personId: string;
  onOpen: (sessionId: string) => void;
}

/** The sessions in which somebody speaks. */
export function PersonSessions({ personId, onOpen }: PersonSessionsProps) {
  const { people } = useApi();
  const first = useCached(() => people.sessions(personId), `person-sessions:${personId}`, {
    live: ['people'],
    keep: true,
  });
  const [showsAll, setShowsAll] = useState(false);
  const [more, setMore] = useState<PersonSessionsPage>();
  const [isReading, setReading] = useState(false);

  if (first.status === 'loading') return <SettingsSkeleton rows={2} />;
  if (first.status === 'error') return <ErrorNotice message={first.message} onRetry={first.reload} />;
  const { total } = first.data;
  if (total === 0) return null;

  const cursor = (more ?? first.data).nextCursor;
  const loaded = [
    ...new Map([...first.data.sessions, ...(more?.sessions ?? [])].map((each) => [each.id, each])).values(),
  ];

  async function readMore() {
    setReading(true);
    const page = await people.sessions(personId, cursor).catch(() => undefined);
    if (page) setMore((before) => ({ ...page, sessions: [...(before?.sessions ?? []), ...page.sessions] }));
    setReading(false);
  }

  return (
    <Section
      caption={t('people.sessions')}
      action={
        total > SESSIONS_SHOWN &&
        !showsAll && (
          <Button kind="link" size="small" onClick={() => setShowsAll(true)}>
            {t('people.see-all', { count: total })}
          </Button>
        )
      }
    >
      <Rows>
        {loaded.slice(0, showsAll ? undefined : SESSIONS_SHOWN).map((session) => (
          <PushRow
            key={session.id}
            title={session.title}
            detail={detailOf(session)}
            onOpen={() => onOpen(session.id)}
          />
        ))}
        {showsAll && cursor !== undefined && (
          <ActionRow title={t('people.show-more')} disabled={isReading} onClick={() => void readMore()} />
        )}
      </Rows>
    </Section>
  );
}

function detailOf({ createdAt, durationMillis }: PersonSessionsPage['sessions'][number]): string {
  const created = instantOf(createdAt);
  return [created !== undefined && monthDay(created), formatDuration(durationMillis)]
    .filter(Boolean)
    .join(' · ');
}
