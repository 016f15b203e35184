/**
 * What a page finds around it, put there before every test of the pages: some modules read the window as they load.
 * It isn't left to each test's imports, since the tests share their modules: one that failed to load for want of a
 * window would fail for all the files that come after.
 */
import { vi } from 'vitest';
import { fakeBridge } from './page.fixture.ts';

// What the last test of the file before stood in for is taken back only as the next test begins. The tables of this
// file are made earlier, and would be made in that one's time zone.
vi.unstubAllEnvs();
vi.unstubAllGlobals();

const surroundings = { window: { noriva: fakeBridge().api }, navigator: { platform: 'MacIntel' } };
for (const [name, value] of Object.entries(surroundings))
  Object.defineProperty(globalThis, name, { value, configurable: true });
