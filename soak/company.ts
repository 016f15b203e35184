/** Who else is at work in Mika's account all day: an agent on this computer, and she herself on her phone. */
import { randomUUID } from 'node:crypto';
import { phoneOf } from '../e2e/phone.ts';
import type { AccountRecords } from '../standins/services/back-end/account-records.ts';
import type { Day } from './day.ts';
import type { Dice } from './dice.ts';

const MIKA = 'user_mika';
/** It is through only when somebody stops it. */
const LONG_WORK = 'Work out the week, and take your time';

type Phone = ReturnType<typeof phoneOf>;

/** What she does on her phone, to whatever the dice point at. */
const DEEDS: [name: string, act: (phone: Phone, account: AccountRecords, day: Day) => Promise<unknown>][] = [
  [
    'says something in the main chat',
    async (_, { settings }, { services, dice }) =>
      services.chat.say(MIKA, settings.mainChat?.sessionId ?? '', `Say ${dice.between(1, 1e6)}`),
  ],
  [
    'does a to-do, or opens it again',
    (phone, { todos }, { dice }) => {
      const { id, state } = oneOf(dice, todos);
      return phone.setInboxItemState(id, state === 'open' ? 'done' : 'open');
    },
  ],
  [
    'names a session anew',
    (phone, { sessions }, { dice }) =>
      phone.renameSession(oneOf(dice, sessions).id, `Named on the phone ${dice.between(1, 1e6)}`),
  ],
  [
    'writes notes',
    (phone, { sessions }, { dice }) => {
      const recordings = sessions.filter(({ sessionType }) => sessionType === 'recording');
      return phone.putYourNotes(oneOf(dice, recordings).id, `- on the phone ${dice.between(1, 1e6)}`);
    },
  ],
];

export interface Company {
  /** Answers what was done, in words. */
  actOnPhone: () => Promise<string>;
  /** Whatever has stopped the agent or its daemon meanwhile. */
  keepAgentAtWork: () => Promise<void>;
}

export function createCompany(day: Day): Company {
  const { services, dice } = day;
  const phone = phoneOf(services);
  const account = () => services.accountOf(MIKA);

  return {
    async actOnPhone() {
      const [name, act] = oneOf(dice, DEEDS);
      await act(phone, account(), day);
      return `phone: ${name}`;
    },

    async keepAgentAtWork() {
      const { control } = day.application;
      const atWork = await control('agentDaemon');
      if (!atWork || atWork.turns > 0) return;
      const computer = account().computers.find(({ tokenHash, online }) => tokenHash && online);
      const [folder] = computer?.workspaces ?? [];
      if (!computer || !folder) return control('orderAgentDaemon', 'Share its project');
      const { sessionId } = await phone.createAgentConversation({
        provider: 'claude',
        title: 'Tide tables for a week',
        deviceId: computer.deviceId,
        workspaceId: folder.id,
      });
      await phone.sendAgentMessage(sessionId, { clientMessageId: randomUUID(), text: LONG_WORK });
    },
  };
}

function oneOf<Item>({ pick }: Dice, items: readonly Item[]): Item {
  const picked = pick(items);
  if (!picked) throw new Error('There is none.');
  return picked;
}
