import { newAccount } from '../back-end/account-records.ts';
import type { Account } from './account.ts';
import { portrait } from './portrait.ts';

/** Mika has used Noriva for a while: the account to look at. */
export function mika(): Account {
  const id = 'user_mika';
  const email = 'mika@aoyama.example';
  return {
    person: {
      id,
      firstName: 'Mika',
      lastName: 'Aoyama',
      email,
      picture: { id: 'mika', type: 'image/png', bytes: portrait().toString('base64') },
    },
    records: {
      ...newAccount(),
      user: { id, displayName: 'Mika Aoyama', email, createTime: '2026-03-02T08:14:00.000Z' },
      settings: {
        extras: {
          aiDataSharingConsent: { granted: true, grantedAt: '2026-03-02T08:16:20.000Z' },
          learnDesktop: { introDone: true, done: { ask: true, todo: true, meeting: true } },
          personalization: { systemPrompt: 'Keep answers short, and say when you are not sure.' },
          summaryInstructions: 'Begin with the decisions, then who does what by when.',
        },
      },
      announcements: {
        'live-notes': {
          title: 'Notes while you talk',
          date: '2026-09-14',
          highlights: [
            {
              title: 'Notes write themselves during the call',
              body: 'Decisions and next steps appear beside the transcript while the meeting is still going on.',
            },
          ],
          more: ['Dictation keeps the last text ready to paste again.'],
        },
      },
    },
  };
}
