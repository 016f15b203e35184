/*
 * Turns a short list of stories into the people, contacts and deliveries of the account. addPeople
 * walks through PEOPLE once and fills in whatever a story leaves out, then writes contacts and
 * deliveries by hand. It assigns all three lists anew, so anything put there earlier is lost. User
 * ids such as user_tomas tie the three together and have to be spelled the same in each.
 */
import { isoTime } from '../diary.ts';
import type { Library } from '../library.ts';
import { namedId } from '../named-id.ts';

interface PersonStory {
  name: string;
  organization?: string;
  relationship?: string;
  notes?: string;
  email?: string;
  /**
   * Left out means none: addPeople turns it into 0.
   */
  voiceSamples?: number;
  /** The account that is theirs. */
  account?: string;
  /**
   * A relationship that is only proposed. The one story that has it gives no relationship, so the
   * proposal does not compete with a set one.
   */
  suggestion?: string;
}

const HALYARD = 'Halyard';

/**
 * The order carries meaning. The first entry is the owner, and each later one is dated one working
 * day nearer to today.
 */
const PEOPLE: PersonStory[] = [
  { name: 'Mika Aoyama', organization: HALYARD, email: 'mika@aoyama.example', voiceSamples: 14 },
  {
    name: 'Tomás Rivera',
    organization: HALYARD,
    relationship: 'Engineering lead',
    email: 'tomas@halyard.example',
    notes: 'Off on Wednesday afternoons. Prefers a written question first, then a call.',
    voiceSamples: 9,
    account: 'user_tomas',
  },
  { name: 'Priya Nair', organization: HALYARD, relationship: 'Engineer', voiceSamples: 6 },
  {
    name: 'Elin Berg',
    organization: HALYARD,
    relationship: 'Designer',
    email: 'elin@halyard.example',
    voiceSamples: 7,
    account: 'user_elin',
  },
  { name: 'Daniel Okafor', organization: HALYARD, relationship: 'Customer success', voiceSamples: 5 },
  {
    name: 'Marguerite Lavoie',
    organization: 'Port Sainte-Anne',
    relationship: 'Harbour master',
    notes: 'Runs 140 berths with one assistant. Likes the phone better than mail. Boat: Cormoran.',
    voiceSamples: 2,
  },
  { name: 'Sato Ken', organization: 'Setouchi Marina', suggestion: 'Customer', voiceSamples: 1 },
  { name: 'Ingrid Solheim', organization: 'Fjordhamn', relationship: 'Customer' },
  { name: 'Rosa Almeida', relationship: 'Candidate, support lead' },
  { name: 'Jun Aoyama', relationship: 'Brother', notes: 'Moves to Onomichi in spring.' },
  { name: 'Dr. Weiss', relationship: 'Physiotherapist' },
];

/**
 * Ids are made from the names, so renaming somebody gives them a new id. The dates run from
 * workday(30) for the first of the eleven to workday(20) for the last; a list of more than thirty
 * would reach today.
 */
export function addPeople({ records, diary, owner }: Library): void {
  records.persons = PEOPLE.map((story, place) => ({
    id: namedId(`person ${story.name}`),
    displayName: story.name,
    isSelf: place === 0,
    blocked: false,
    emails: story.email ? [story.email] : [],
    phones: [],
    notes: story.notes,
    metadata: {
      organization: story.organization,
      relationship: story.relationship,
      relationshipSuggestion: story.suggestion ? { value: story.suggestion } : undefined,
    },
    linkedUserId: story.account,
    voiceSampleCount: story.voiceSamples ?? 0,
    updatedAt: isoTime(diary.workday(30 - place, '09:00')),
  }));
  // The two accepted contacts are also linked from their persons through account. The pending one
  // has no person yet, only a request that came in.
  records.contacts = [
    {
      contactUserId: 'user_tomas',
      firstName: 'Tomás',
      lastName: 'Rivera',
      primaryEmailAddress: 'tomas@halyard.example',
      status: 'accepted',
    },
    {
      contactUserId: 'user_elin',
      firstName: 'Elin',
      lastName: 'Berg',
      primaryEmailAddress: 'elin@halyard.example',
      status: 'accepted',
    },
    {
      contactUserId: 'user_nadia',
      firstName: 'Nadia',
      lastName: 'Haddad',
      primaryEmailAddress: 'nadia@quayside.example',
      status: 'pending',
      requestDirection: 'incoming',
      message: `Hi ${owner.firstName}, we met at the harbour fair. Shall we keep in touch here?`,
    },
  ];
  // The sender is one of the accepted contacts above, named by the same user id.
  records.deliveries = [
    {
      id: namedId('task from Elin'),
      senderUserId: 'user_elin',
      title: 'Look over the empty states before Thursday',
      payload: {
        message: 'Six screens, ten minutes. The waiting list one is the one I am unsure about.',
        context_markdown: '- Waiting list: two versions\n- Season overview: needs a better first sentence',
      },
      createdAt: isoTime(diary.workday(1, '16:20')),
    },
  ];
}
