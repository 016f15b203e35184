import { existsSync, readdirSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { emptyHome } from '../state-folder/home.fixture.ts';
import { createAcpCatalogSync } from './acp-catalog-sync.ts';
import { addAcpAgent, readAcpAgents, removeAcpAgent } from './acp-registry.ts';

const SYSTEM = { platform: process.platform, env: {} };
const QUILL = { name: 'quill', command: process.execPath, args: ['acp'] };

test.each([
  [{ name: '-quill' }, 'Name it with lowercase letters'],
  [{ name: 'q'.repeat(33) }, 'Name it with lowercase letters'],
  [{ command: '  ' }, 'Enter the command'],
  [{ args: Array(33).fill('a') }, 'The arguments are not valid.'],
  [{ args: ['a\0b'] }, 'cannot contain a null character'],
  [{ command: ' /no/such/agent ' }, `"/no/such/agent" isn't installed`],
  [{ name: 'agent0' }, 'There is already an agent called "agent0".'],
  [{}, 'At most 10 agents can be added.'],
])('adding %o fails with %o and writes nothing', async (change, message) => {
  const { stateDir, file, text } = emptyHome();
  const ten = JSON.stringify(
    Array.from({ length: 10 }, (_, place) => ({ name: `agent${place}`, command: 'a' })),
  );
  file('state/acp.json', ten);
  await expect(addAcpAgent(stateDir, { ...QUILL, ...change }, SYSTEM)).rejects.toThrow(message);
  expect(text('state/acp.json')).toBe(ten);
});

test('what was set by hand outlives an edit', async () => {
  const { stateDir, file } = emptyHome();
  const tuned = {
    name: 'ink',
    command: 'ink',
    sessionLoadBoundary: 'drain',
    sessionNotFoundIsAuthoritative: true,
  };
  file('state/acp.json', [
    tuned,
    { name: 'ink', command: 'second' },
    { name: 'odd', command: 'odd', sessionLoadBoundary: 'never' },
    { name: 'old', command: 'old' },
  ]);
  await addAcpAgent(stateDir, { ...QUILL, command: ` ${QUILL.command} ` }, SYSTEM);
  await removeAcpAgent(stateDir, 'old');
  expect(await readAcpAgents(stateDir)).toEqual([{ ...tuned, args: [] }, QUILL]);
});

test('a file that does not parse is set aside each time, never written over', async () => {
  const { stateDir, file, text } = emptyHome();
  const mistakes = ['[{ "name": "ink", "command": "ink" },]', '{ "name": "ink" }'];
  for (const mistake of mistakes) {
    file('state/acp.json', mistake);
    expect(await addAcpAgent(stateDir, QUILL, SYSTEM)).toEqual([QUILL]);
  }
  const aside = readdirSync(stateDir).filter((name) => name !== 'acp.json');
  expect(aside.map((name) => text(`state/${name}`)).sort()).toEqual(mistakes);
});

test('a changed catalog is written at once, and restarts the daemon when its turns are over', async () => {
  const { stateDir, folder, text, at } = emptyHome();
  let enabled = true;
  const log = vi.fn();
  const restartIfIdle = vi.fn(async () => false);
  const core = { heldElsewhere: () => false, restartIfIdle };
  const catalog = createAcpCatalogSync({ stateDir, enabled: () => enabled, core, log });
  await catalog.flagsChanged();
  expect(log.mock.calls).toEqual([[expect.stringMatching(/connect: its folder is not there yet$/)]]);

  folder('state');
  catalog.turnsRunning(2);
  await catalog.flagsChanged();
  expect([text('state/acp-catalog.json'), restartIfIdle.mock.calls.length]).toEqual(['["antigravity"]\n', 1]);
  catalog.turnsRunning(1);
  catalog.turnsRunning(0);
  await expect.poll(() => restartIfIdle.mock.calls.length).toBe(2);

  enabled = false;
  await catalog.prepare();
  await catalog.flagsChanged();
  expect([existsSync(at('state/acp-catalog.json')), restartIfIdle.mock.calls.length]).toEqual([false, 2]);
});
