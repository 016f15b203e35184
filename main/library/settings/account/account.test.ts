/*
 * Exercises the account through `createAccount`, over a simulated back end whose records the tests
 * read directly to see what was really saved. Single requests can be refused, lose their answer or
 * be held open, which brings about failures and changes of session at a chosen moment. The
 * callbacks given to the account write into one `seen` object, so a test can count reported
 * changes and switch to another session while a request is under way.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { MIKA, startSetting } from '../../../../standins/services/back-end/client.fixture.ts';
import { openStore } from '../../../account/stores/local-store.ts';
import { createAccount } from './account.ts';
import { planSummaryOf } from './plan.ts';

const SETTINGS = 'GET /users/settings';
const UNAVAILABLE = { ok: false, code: 'unavailable' };

/**
 * Each call builds its own services, store and account, so no test sees the settings of another.
 * `extras` is what the back end already holds before the account asks.
 */
async function open(extras = {}) {
  const { services, clock, clientOf } = await startSetting();
  const store = openStore(':memory:', Buffer.alloc(32, 1));
  onTestFinished(store.close);
  const api = clientOf(MIKA);
  const records = services.accountOf(MIKA);
  records.settings.extras = extras;
  const seen = { generation: 1, changes: 0, opened: [] as string[], language: '' };
  const account = createAccount({
    api,
    openExternal: async (address) => void seen.opened.push(address),
    upgradeUrl: 'https://upgrade.example',
    // Read anew on every call: a test that sets `seen.generation` to 2 makes work begun under 1
    // stale from that moment.
    generation: () => seen.generation,
    now: clock.now,
    store: async () => store,
    // Changes `seen` in place, because the tests hold on to that same object.
    onChange: () => Object.assign(seen, { changes: seen.changes + 1 }),
    onLanguageChange: (language) => Object.assign(seen, { language }),
  });
  return { services, clock, api, records, seen, account };
}

describe('the plan', () => {
  // The -1 stands for no limit and comes out as null. Transcription has no limit of its own here,
  // so the 60 must come from the plan.
  const usage = {
    aiChatMessages: { used: 3, limit: -1 },
    transcriptionMinutes: { used: 5 },
    storageBytes: { used: 0, limit: 0, state: 'ok' },
  };

  // A subscription wins over the plan, an empty one falls back to it, and "constructor", which
  // every plain object inherits, must not pass for a paid plan.
  test.each([
    ['plus', 'pro', 'Plus'],
    ['', 'pro', 'Pro'],
    ['constructor', 'pro', 'Starter'],
  ])('a subscription to "%s" on the plan "%s"', (planId, id, plan) => {
    const warned = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    onTestFinished(() => warned.mockRestore());
    const summary = planSummaryOf({
      subscription: { planId },
      plan: { id, limits: { transcriptionMinutesPerMonth: 60 } },
      usage: { ...usage, aiUsage: { weekPercent: 4, weekResetsAt: 'soon' } },
    });
    // The strict comparison also fails on keys that are present but undefined, so `periodEnd` and
    // the rejected `aiUsage` have to be left out altogether.
    expect(summary).toStrictEqual({
      plan,
      aiChats: { used: 3, limit: null },
      transcriptionMinutes: { used: 5, limit: 60 },
    });
    expect(warned).toHaveBeenCalledOnce();
  });

  // A purchase goes to the upgrade address even when a management address came along. Only an
  // https address is opened for managing.
  test.each([
    [{ action: 'purchase', managementUrl: 'https://manage.example' }, ['https://upgrade.example']],
    [{ action: 'manage', managementUrl: 'https://manage.example' }, ['https://manage.example']],
    [{ action: 'manage', managementUrl: 'file:///etc/passwd' }, []],
    [{ action: 'none', managementUrl: 'https://manage.example' }, []],
  ])('managing it with %j', async (answer, opened) => {
    const { api, account, seen } = await open();
    vi.spyOn(api, 'getBillingManagementUrl').mockResolvedValue(answer);
    expect([await account.managePlan(), seen.opened]).toEqual([opened.length > 0, opened]);
  });
});

describe('writes', () => {
  test('they run in order, keep what other devices set, and go on after a refusal', async () => {
    const { services, clock, records, account, seen } = await open({ personalization: { tone: 'dry' } });
    // Hits the first PATCH to be sent, which is the one for "de", since the writes take turns in
    // the order they were asked for.
    services.disturb('PATCH /users/settings', { status: 403 });
    const results = await Promise.all([
      account.transcriptionLanguage.set('de'),
      account.instructions.set('chat', 'First'),
      account.instructions.set('chat', 'Second'),
      account.instructions.set('summary', 'Short'),
      account.transcriptionLanguage.set('ja'),
      account.aiDataSharing.set(true),
    ]);
    expect(results.map(({ ok }) => ok)).toEqual([false, true, true, true, true, true]);
    // Six writes less the refused one make five changes, and "de" was never reported as the
    // language.
    expect(seen).toMatchObject({ changes: 5, language: 'ja' });
    // `tone` survives because the chat instructions are merged into the record that was just read.
    expect(records.settings.extras).toEqual({
      personalization: { tone: 'dry', systemPrompt: 'Second' },
      summaryInstructions: 'Short',
      language: 'ja',
      aiDataSharingConsent: { granted: true, grantedAt: new Date(clock.now()).toISOString() },
    });
    expect(await account.exits()).toEqual({ chatInstructions: true, keepOn: 'both', retention: 'forever' });
    expect(await account.vocabulary.add(' ')).toEqual({ ok: false, code: 'VOCABULARY_TERM_EMPTY' });
  });

  test('an end waits for all of them, also where something is read first', async () => {
    const { api, records, account } = await open();
    const writes = [account.audio.setPrivacyMode(true), account.instructions.set('chat', 'Be brief')];
    // Both writes read the settings before they send anything. The records are checked before
    // `writes` is awaited, so this wait alone must cover the reads and the PATCHes that follow.
    await api.written();
    expect(records.settings.extras).toMatchObject({
      audioKeepOn: 'none',
      personalization: { systemPrompt: 'Be brief' },
    });
    await Promise.all(writes);
  });

  test('none reaches the account of whoever signs in while it reads or waits', async () => {
    const { services, records, account, seen } = await open();
    // Stops the first write in the middle of its read, while the second still waits for its turn.
    const read = services.hold(SETTINGS);
    const writes = [account.instructions.set('chat', 'Mine'), account.aiDataSharing.set(true)];
    await read.arrived;
    seen.generation = 2;
    read.release();
    // The third write starts after the switch but names generation 1, under which it was asked, so
    // it is turned down too.
    expect(await Promise.all([...writes, account.audio.set({ retention: '30d' }, 1)])).toEqual(
      Array(3).fill(UNAVAILABLE),
    );
    expect([records.settings.extras, seen.changes]).toEqual([{}, 0]);
  });

  test('a word that may have arrived is looked for, and one that was refused is not', async () => {
    const { services, account, seen } = await open();
    services.disturb('POST /users/transcription-vocabulary', { status: 403 });
    await account.vocabulary.add('Kelvin');
    expect(seen.changes).toBe(0);
    services.disturb('POST /users/transcription-vocabulary', 'answer lost');
    expect(await account.vocabulary.add('Kelvin')).toEqual(UNAVAILABLE);
    // A lost answer leaves open whether the word was saved, so it counts as a change. The refusal
    // before it did not.
    expect(seen.changes).toBe(1);
  });

  test('the language of one who left is not taken for the next one’s', async () => {
    const { services, account, seen } = await open();
    const write = services.hold('PATCH /users/settings');
    const chosen = account.transcriptionLanguage.set('ja');
    // The PATCH has reached the back end when the session changes, so only the check after it can
    // keep "ja" from being reported.
    await write.arrived;
    seen.generation = 2;
    write.release();
    expect([await chosen, seen.language]).toEqual([UNAVAILABLE, '']);
  });
});

describe('audio', () => {
  test('a shorter time is saved only when it deletes nothing', async () => {
    const { services, clock, api, records, account } = await open();
    const choose = async (period: 'forever' | '1y' | '30d') => {
      const result = await account.audio.chooseRetention(period);
      return [result.ok && result.value.status, records.settings.extras.audioRetention];
    };
    // Forty days make recordings too old for "30d" but not for "1y", so the first choice needs a
    // confirmation and the second would delete nothing.
    clock.pass(40 * 24 * 3_600_000);
    expect(await choose('30d')).toEqual(['confirm', undefined]);
    // The two refusals are used up by the next choice and by `audio.get`, which shows null for the
    // breakdown instead of failing.
    services.disturb('GET /base/audio/storage-breakdown', { status: 403 }, 2);
    expect(await choose('1y')).toEqual(['unknown', undefined]);
    expect(await account.audio.get()).toMatchObject({
      generation: 1,
      breakdown: null,
      cloud: { full: false },
    });
    // A breakdown without an entry for the period is no proof that nothing would be deleted, so it
    // must not be read as zero.
    const saysNothing = { audioBytes: 0, otherBytes: 0, freeable: {} };
    vi.spyOn(api, 'getAudioStorageBreakdown').mockResolvedValueOnce(saysNothing);
    expect(await choose('1y')).toEqual(['unknown', undefined]);
    expect(await choose('1y')).toEqual(['saved', '1y']);
    expect(await choose('forever')).toEqual(['saved', 'forever']);
  });

  test('the privacy mode gives back the choice from before it, however often it was turned on', async () => {
    const { records, account } = await open();
    const turn = async (on: boolean) => {
      await account.audio.setPrivacyMode(on);
      return records.settings.extras.audioKeepOn;
    };
    expect(await turn(false)).toBe('both');
    await account.audio.set({ keepOn: 'device' });
    // The second turn on finds "none" in force and must not store that over the remembered
    // "device".
    expect([await turn(true), await turn(true), await turn(false)]).toEqual(['none', 'none', 'device']);
  });
});

describe('memory', () => {
  test('forgetting stops after eight pages or at a failure, and goes on from there', async () => {
    const { services, records, account } = await open();
    const fromRecording = () => ({
      content: 'Said',
      source: { kind: 'session' as const, id: 's', title: 'Sync' },
    });
    // One passage without a source and nineteen from recordings. Eight pages take away sixteen,
    // which leaves the own passage and three others.
    records.memory.recent = [{ content: 'Own' }, ...Array.from({ length: 19 }, fromRecording)];

    const { done, cursor, failure } = await account.memory.forget();
    expect([done, failure, records.memory.recent.length]).toEqual([false, undefined, 4]);
    services.disturb('PATCH /agents/memory', { status: 403 });
    // A failure on the first page hands back the cursor it was given, so the next call can repeat
    // that page.
    expect(await account.memory.forget(cursor ?? '')).toEqual({
      done: false,
      cursor,
      unattributed: 0,
      failure: 'unavailable',
    });
    expect(await account.memory.forget(cursor ?? '')).toMatchObject({
      done: true,
      cursor: null,
      unattributed: 1,
      page: { recent: [{ content: 'Own' }] },
    });
  });

  test('an import adds what fits, and says what did not', async () => {
    // With a line break and the nine characters of "Be brief." this reaches exactly 2000, the most
    // allowed. Not even "A" fits after that.
    const systemPrompt = 'x'.repeat(1990);
    // The trailing line breaks have to be trimmed before measuring: with them the text would come
    // to 2002 characters and "Be brief." would be left out.
    const { records, account } = await open({ personalization: { systemPrompt: `${systemPrompt}\n\n` } });
    const about = records.memory.about.length;
    const vocabulary = ['Kelvin', 'kelvin', 'Joule'];
    expect(
      await account.memory.addImported({
        about: ['Sails', 'Cooks'],
        instructions: ['Be brief.', 'A', 'B'],
        vocabulary,
      }),
    ).toStrictEqual({
      about: true,
      instructions: true,
      skippedInstructions: ['A', 'B'],
      terms: vocabulary,
      skipped: 1,
    });
    expect(records.memory.about.slice(about)).toEqual([{ content: '- Sails\n- Cooks' }]);
    expect((await account.instructions.get()).chat).toBe(`${systemPrompt}\nBe brief.`);
  });

  test('an import whose answers got lost adds nothing twice', async () => {
    const { services, records, account } = await open();
    const before = records.memory.about.length;
    services.disturb('PATCH /agents/memory', 'answer lost');
    services.disturb('PATCH /users/settings', 'answer lost');
    const lines = { about: ['Sails', 'Cooks'], instructions: ['Be brief.', 'Be kind.'], vocabulary: [] };
    // The passage was saved but its answer was lost, so the import ends before the instructions,
    // and the disturbed settings request is still to come.
    expect(await account.memory.addImported(lines)).toMatchObject({ about: false, failure: 'unavailable' });
    const added = { about: true, instructions: false, failure: 'unavailable' };
    // The second try finds both lines in the memory and sends nothing for them. Now the
    // instructions are saved without an answer.
    expect(await account.memory.addImported(lines)).toMatchObject(added);
    const again = { ...lines, about: [] };
    expect(await account.memory.addImported(again)).toMatchObject({
      instructions: true,
      skippedInstructions: [],
    });
    expect(records.memory.about.slice(before)).toEqual([{ content: '- Sails\n- Cooks' }]);
    expect((await account.instructions.get()).chat).toBe('Be brief.\nBe kind.');
  });

  test('a memory that changed meanwhile is not overwritten', async () => {
    const { services, records, account } = await open();
    const baseVersionId = records.memory.versionId;
    const read = services.hold('GET /agents/memory');
    const imported = account.memory.addImported({
      about: ['Sails'],
      instructions: [],
      vocabulary: ['Kelvin'],
    });
    await read.arrived;
    const save = () => account.memory.save({ intent: 'save_view', baseVersionId, view: 'about', parts: [] });
    // `save` does not queue behind the import, so both run while its read is held. The first makes
    // a new version, and the second still names the old one.
    expect([await save(), await save()]).toMatchObject([{ ok: true }, { ok: false, conflict: true }]);
    read.release();
    // The import also names the old version and is refused as a conflict. It stops there, so the
    // vocabulary is not reached.
    expect(await imported).toMatchObject({ about: false, terms: [], failure: 'changed' });
  });
});
