/** What replies of the product AI bring along: places, a mail to approve, work that was handed to an agent. */
import type { StoredRecord } from '../../../../main/base/values/stored-values.ts';

/**
 * The places are sorted by the time it takes to walk there, 240, 360 and 540 seconds, and the
 * distances grow along with it: 310, 450 and 700 metres. That is about 1.3 metres a second, so
 * time and distance should be changed together.
 */
export const PLACES_FOR_LUNCH: StoredRecord = {
  query: 'lunch for six, good without fish',
  nearUser: true,
  origin: { latitude: 38.7071, longitude: -9.1459 },
  travelMode: 'walk',
  places: [
    {
      id: 'mole',
      name: 'Trattoria Mole',
      latitude: 38.7078,
      longitude: -9.1442,
      rating: 4.6,
      ratingCount: 812,
      openNow: true,
      travelSeconds: 240,
      travelMeters: 310,
    },
    {
      id: 'horta',
      name: 'Horta do Cais',
      latitude: 38.7062,
      longitude: -9.1481,
      rating: 4.4,
      ratingCount: 390,
      openNow: true,
      travelSeconds: 360,
      travelMeters: 450,
    },
    {
      id: 'sete',
      name: 'Sete Mesas',
      latitude: 38.7094,
      longitude: -9.1437,
      rating: 4.7,
      ratingCount: 1204,
      openNow: true,
      travelSeconds: 540,
      travelMeters: 700,
    },
  ],
};

/**
 * Builds one text slot. Without an editRef the spread adds nothing, so the key is absent and not
 * merely undefined.
 */
const text = (value: string, editRef?: string) => ({
  kind: 'text',
  text: value,
  ...(editRef && { editRef }),
});

/**
 * Builds a new object on each call, so a caller that changes the status does not touch the next
 * one. The subject and the body carry an editRef with the name of their own slot. The recipient is
 * a slot of the kind people and has none. The mail keeps to the story: it announces the proposal
 * promised in the fjordhamn call, before the board meets.
 */
export function mailToApprove(): StoredRecord {
  return {
    type: 'ask',
    functionCallId: 'call-mail-to-ingrid',
    status: 'pending',
    ask: {
      prompt: 'Send this mail?',
      options: ['Approve'],
      proposal: {
        version: 1,
        intent: 'Tell Ingrid when the proposal comes',
        actions: [
          {
            slug: 'GMAIL_SEND_EMAIL',
            toolkit: 'gmail',
            toolkitName: 'Gmail',
            account: 'mika@aoyama.example',
            verb: 'send',
            template: 'message',
            title: { 'en-US': 'Send a mail' },
            slots: {
              to: {
                kind: 'people',
                people: [{ address: 'ingrid@fjordhamn.example', name: 'Ingrid Solheim' }],
              },
              subject: text('Winter storage: my proposal', 'subject'),
              body: text(
                'Hello Ingrid,\n\nyou will have my proposal for the winter this week, in time for your board.\n\nBest wishes\nMika',
                'body',
              ),
            },
            attributes: [],
            details: [],
            warnings: [],
          },
        ],
      },
    },
  };
}

/**
 * The conversation id goes only into the details and not into the visible slots. Those slots are
 * texts without an editRef, unlike the mail above. The brief repeats the goal in its own words and
 * adds what the description leaves out: a fact with its source, a limit, and how to tell that the
 * work is done. The source carries the title of the retrospective in team-meetings.ts, where the
 * nine minutes are mentioned.
 */
export function handOffToClaude(conversationId: string): StoredRecord {
  return {
    slug: 'QUARRO_AGENTS_DELEGATE',
    toolkit: 'quarro_agents',
    verb: 'send',
    template: 'record',
    slots: {
      target: text('Claude on Mika’s MacBook Pro'),
      description: text('Find out why the tests take nine minutes, and propose what to do about it.'),
    },
    attributes: [],
    details: [
      { param: 'conversation_id', value: conversationId },
      { param: 'provider', value: 'claude' },
    ],
    warnings: [],
    handoffBrief: {
      version: 1,
      goal: 'Find out why the tests take nine minutes',
      facts: [
        {
          id: 'f1',
          text: 'Priya waits for them several times a day.',
          source: { kind: 'meeting', label: 'Retrospective' },
        },
      ],
      limits: [{ id: 'l1', text: 'Delete no tests.' }],
      done: 'There is a list of the slowest tests with a reason for each.',
      shortened: false,
    },
  };
}
