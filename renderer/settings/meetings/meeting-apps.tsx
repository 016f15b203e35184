/*
 * Lists the known applications in three sections and lets one set for each what a call in it leads
 * to. The rows are made from the `apps` property, and a choice goes straight to the core by the
 * application's bundle id, without state of its own here.
 */
import { MEETING_APP_SETTINGS, type MeetingAppRow } from '../../../main/meetings/meeting-app.ts';
import { useApi } from '../../kit/api.tsx';
import { t } from '../../kit/translator.ts';
import { ChoiceRow } from '../rows/choice-row.tsx';
import { ActionRow } from '../rows/row.tsx';
import { Rows, Section } from '../rows/section.tsx';
import { AppIcon } from './app-icon.tsx';

/**
 * Built once when the module loads and shared by all rows, so the translator must be ready by
 * then. Only 'ask' has a shorter label.
 */
const APP_CHOICES = MEETING_APP_SETTINGS.map((value) => ({
  value,
  label: t(`settings.meetings.app.${value}`),
  short: value === 'ask' ? t('settings.meetings.app.ask-short') : undefined,
}));

/** What happens when a call begins, by application. */
export function MeetingApps({ apps }: { apps: readonly MeetingAppRow[] }) {
  const { core } = useApi();
  // Keeps the order in which the applications were given.
  const inGroup = (group: MeetingAppRow['group']) =>
    apps.filter((app) => app.group === group).map((app) => <AppRow key={app.bundleId} app={app} />);
  // Made ahead of the markup because the meeting and dictation sections are left out when empty.
  // The section for other applications always stays, as it holds the row that adds one.
  const meeting = inGroup('meeting');
  const dictation = inGroup('dictation');
  return (
    <>
      {meeting.length > 0 && (
        <Section caption={t('settings.meetings.apps.meeting')}>
          <Rows>{meeting}</Rows>
        </Section>
      )}
      <Section caption={t('settings.meetings.apps.other')}>
        <Rows>
          {inGroup('other')}
          <ActionRow
            icon="plus"
            title={t('settings.meetings.apps.add')}
            onClick={() => core.addMeetingApp().catch(() => {})}
          />
        </Rows>
      </Section>
      {dictation.length > 0 && (
        <Section caption={t('settings.meetings.apps.dictation')}>
          <Rows>{dictation}</Rows>
        </Section>
      )}
    </>
  );
}

/** The row changes with the core's status. */
function AppRow({ app: { bundleId, name, path, kind, setting } }: { app: MeetingAppRow }) {
  // The bundle id names the application to the core; the path serves only to find its icon.
  const { core } = useApi();
  return (
    <ChoiceRow
      icon={<AppIcon path={path} />}
      title={name}
      detail={kind === 'browser' ? t('settings.meetings.app.browser') : undefined}
      value={setting}
      options={APP_CHOICES}
      onChoose={(chosen) => core.setMeetingApp(bundleId, chosen).catch(() => {})}
    />
  );
}
