/** How Mika has set up her account, and what runs in it by itself. */
import { isoTime } from '../diary.ts';
import type { Library } from '../library.ts';
import { namedId } from '../named-id.ts';

/**
 * Assigns each part of the records anew instead of merging, so it must run before anything that
 * wants to change a setting. The automations come last, in a function of their own.
 */
export function addSettings({ records, diary, owner }: Library): void {
  const { workday } = diary;
  records.user = {
    id: owner.id,
    displayName: 'Mika Aoyama',
    email: owner.email,
    createTime: isoTime(workday(120, '08:14')),
  };
  // Consent is given at 08:16, two minutes after the account was created, and must not come before
  // it.
  records.settings = {
    mainChat: { sessionId: namedId('main chat'), kind: 'chat', provider: null },
    extras: {
      language: 'auto',
      aiDataSharingConsent: { granted: true, grantedAt: isoTime(workday(120, '08:16')) },
      learnDesktop: { introDone: true, done: { ask: true, todo: true, meeting: true } },
      personalization: { systemPrompt: 'Keep answers short, and say when you are not sure.' },
      summaryInstructions: 'Begin with the decisions, then who does what by when.',
      voiceMemoryEnabled: true,
      notificationDetailLevel: 'standard',
      inboxAutoCollectEnabled: true,
      inboxShowOthersFollowUps: true,
    },
  };
  records.plan = { id: 'plus', aiChats: 143, transcriptionMinutes: 612, aiWeekPercent: 38 };
  records.weeklyLetter = { enabled: true, timezone: 'Europe/Lisbon' };
  records.vocabulary = ['Halyard', 'Setouchi', 'Fjordhamn', 'Port Sainte-Anne', 'Cormoran', 'Tovra'].map(
    (term) => ({
      id: namedId(`term ${term}`),
      term,
    }),
  );
  // The date needs no time of day, so only the first ten characters of the ISO time are kept, the
  // year, month and day.
  records.announcements = {
    'live-notes': {
      title: 'Notes while you talk',
      date: isoTime(workday(15, '00:00')).slice(0, 10),
      highlights: [
        {
          title: 'Notes write themselves during the call',
          body: 'Decisions and next steps appear beside the transcript while the meeting is still going on.',
        },
      ],
      more: ['Dictation keeps the last text ready to paste again.'],
    },
  };
  // Returns a list, because a service can hold several accounts. It knows only the state
  // connected, which is why notion is written out below with its expired one.
  const connected = (name: string, label: string) => [{ id: namedId(name), label, state: 'connected' }];
  records.connections = {
    gmail: connected('gmail', owner.email),
    googlecalendar: connected('calendar', owner.email),
    linear: connected('linear', 'Halyard'),
    notion: [{ id: namedId('notion'), label: 'Halyard wiki', state: 'reconnect_required' }],
  };
  addAutomations({ records, diary });
}

function addAutomations({ records, diary }: Pick<Library, 'records' | 'diary'>): void {
  const timezone = 'Europe/Lisbon';
  // Used twice, as the last run of the automation and in the list of runs, so the two cannot drift
  // apart. `as const` keeps the status a literal, which would otherwise widen to string.
  const lastFriday = {
    sessionId: namedId('friday run'),
    cardEventId: null,
    at: isoTime(diary.workday(2, '16:00')),
    status: 'succeeded' as const,
  };
  const friday = {
    id: namedId('automation friday'),
    title: 'What we decided this week',
    prompt: 'Put together what was decided this week, one line each, with who does it.',
  };
  const promises = {
    id: namedId('automation promises'),
    title: 'What did I promise?',
    prompt:
      'List what I promised in this meeting, to whom and until when. Leave it out when I promised nothing.',
  };
  // The planning begins at 10:00 and lasts 31 minutes, so this run at 10:36 comes five minutes
  // after its end. One thing was offered and none started.
  const afterPlanning = {
    sessionId: null,
    cardEventId: null,
    at: isoTime(diary.workday(1, '10:36')),
    status: 'succeeded' as const,
    offered: 1,
    started: 0,
    sourceSessionTitle: 'Weekly planning',
  };
  // Each automation has exactly one reason to run, and the other two fields are null: a
  // recurrence, a trigger, or a single time. Only the recurring one knows its next run, since a
  // trigger has no time and the single one is completed.
  records.automations = [
    {
      ...friday,
      status: 'active',
      scheduledAt: null,
      recurrence: 'weekly:fri:16:00',
      nextRunAt: isoTime(diary.now + 4 * 24 * 60 * 60 * 1000),
      timezone,
      trigger: null,
      lastRun: lastFriday,
    },
    {
      ...promises,
      status: 'active',
      scheduledAt: null,
      recurrence: null,
      nextRunAt: null,
      timezone,
      trigger: 'session_notes_ready',
      lastRun: afterPlanning,
    },
    {
      id: namedId('automation flight'),
      title: 'Look for flights to Hiroshima',
      prompt: 'Look for flights to Hiroshima in April under 900 euros, and tell me the three best.',
      status: 'completed',
      scheduledAt: isoTime(diary.workday(6, '07:00')),
      recurrence: null,
      nextRunAt: null,
      timezone,
      trigger: null,
      lastRun: null,
    },
  ];
  // The spread brings in the run, and the id and title come from its automation. The source id
  // must be made from the name that the planning has in team-meetings.ts.
  records.automationRuns = [
    {
      ...afterPlanning,
      taskId: promises.id,
      title: promises.title,
      sourceSessionId: namedId('weekly planning'),
    },
    { ...lastFriday, taskId: friday.id, title: friday.title },
  ];
}
