/**
 * What a page finds around it, put there before every test of the pages: some modules read the window as they load.
 * It isn't left to each test's imports, since the tests share their modules: one that failed to load for want of a
 * window would fail for all the files that come after.
 */
import { fakeBridge } from './page.fixture.ts';

const surroundings = { window: { noriva: fakeBridge().api }, navigator: { platform: 'MacIntel' } };
for (const [name, value] of Object.entries(surroundings))
  Object.defineProperty(globalThis, name, { value, configurable: true });
