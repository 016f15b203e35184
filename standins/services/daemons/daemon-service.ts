/** The back end's side towards daemons: a code is traded for a token, and the token opens a link. */
import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import { listOf, recordOf } from '../../../main/base/values/stored-values.ts';
import { takeReport } from '../back-end/agents/agent-turns.ts';
import { changeComputer, computerOf, pairingKey, removeComputer } from '../back-end/agents/computers.ts';
import type { BackEnd } from '../back-end/back-end.ts';
import type { Asked } from '../back-end/call.ts';
import { changeState } from '../back-end/sessions/sessions.ts';
import { Refusal } from '../server/router.ts';
import type { Person } from '../sign-in/people.ts';
import { type DaemonLink, handOutWork, isPaired, linksOf } from './daemon-links.ts';
import {
  type FromDaemon,
  LINK_PATH,
  PAIR_PATH,
  type Paired,
  type PairRequest,
  type Restored,
  type ToDaemon,
} from './daemon-wire.ts';

const hashOf = (text: string) => createHash('sha256').update(text).digest('hex');

export function serveDaemons({ router, accountOf, visit }: BackEnd, people: () => readonly Person[]): void {
  // Whoever was connected when the services last ended is so no more.
  for (const { id } of people()) {
    const account = accountOf(id);
    account.computers = account.computers.map((each) => (isPaired(each) ? { ...each, online: false } : each));
  }

  router.route('POST', PAIR_PATH, async (request) => {
    const asking: PairRequest = JSON.parse(await request.text());
    const owner = people().find(({ id }) => accountOf(id).made[pairingKey(asking.code)]);
    if (!owner) throw new Refusal(404, 'code_not_found');
    return Response.json(visit(owner.id, (asked) => pair(asked, asking)));
  });

  router.socket(LINK_PATH, (request) => {
    const tokenHash = hashOf(request.headers.get('authorization')?.replace('Bearer ', '') ?? '');
    for (const { id } of people()) {
      const computer = accountOf(id).computers.find((each) => each.tokenHash === tokenHash);
      if (computer) return (socket) => serve(socket, computer.deviceId, (work) => visit(id, work));
    }
    throw new Refusal(401, 'unauthorized');
  });
}

function pair({ account, person, now, stamp }: Asked, { code, name, machine }: PairRequest): Paired {
  const expiresAt = Date.parse(account.made[pairingKey(code)] ?? '');
  delete account.made[pairingKey(code)];
  if (expiresAt < now) throw new Refusal(410, 'code_expired');
  const deviceId = `device-${hashOf(`${person.id} ${machine}`).slice(0, 12)}`;
  const deviceToken = randomBytes(24).toString('base64url');
  const others = account.computers.filter((computer) => computer.deviceId !== deviceId);
  account.computers = [...others, { deviceId, name, online: false, tokenHash: hashOf(deviceToken) }];
  stamp();
  return { deviceId, deviceToken };
}

function serve(socket: WebSocket, deviceId: string, visit: (work: (asked: Asked) => void) => void): void {
  const undos = new Map<
    string,
    { resolve: (restored: Restored) => void; reject: (failure: Refusal) => void }
  >();
  const tell = (message: ToDaemon) => socket.send(JSON.stringify(message));
  const link: DaemonLink = {
    tell,
    undo: (call) =>
      new Promise((resolve, reject) => {
        const id = randomUUID();
        undos.set(id, { resolve, reject });
        tell({ type: 'undo', id, ...call });
      }),
    close: () => socket.close(),
  };

  function hear(asked: Asked, message: FromDaemon): void {
    if (message.type === 'computer') changeComputer(asked, deviceId, { ...message.facts, online: true });
    else if (message.type === 'turn') takeReport(asked, message);
    else if (message.type === 'background') noteBackground(asked, message);
    else if (message.type === 'undone') undos.get(message.id)?.resolve(message);
    else removeComputer(asked, deviceId);
  }

  const isKnown = (asked: Asked) =>
    linksOf(asked.account).get(deviceId) === link && isPaired(computerOf(asked, deviceId));

  socket.on('message', (text) => visit((asked) => isKnown(asked) && hear(asked, JSON.parse(String(text)))));
  socket.on('close', () => {
    for (const { reject } of undos.values()) reject(new Refusal(409, 'device_offline'));
    visit((asked) => {
      if (!isKnown(asked)) return;
      linksOf(asked.account).delete(deviceId);
      changeComputer(asked, deviceId, { online: false, lastSeenAt: asked.stamp() });
    });
  });
  visit(({ account }) => {
    linksOf(account).set(deviceId, link);
    handOutWork(account);
  });
}

function noteBackground(
  asked: Asked,
  { sessionId, task, isOver }: Extract<FromDaemon, { type: 'background' }>,
) {
  const session = asked.account.sessions.find(({ id }) => id === sessionId);
  if (!session) return;
  const agent = recordOf(session.state.agent);
  const others = listOf(agent.background).filter((each) => recordOf(each).taskId !== task.taskId);
  const ended = isOver ? [{ ...task, outcome: 'completed', endedAt: asked.stamp() }] : [];
  const background = isOver ? others : [...others, task];
  changeState(asked, sessionId, {
    agent: { ...agent, background, backgroundEnds: [...listOf(agent.backgroundEnds), ...ended] },
  });
}
