import { expect, test, vi } from 'vitest';
import { startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import { scratchFolder } from '../../base/fixtures/scratch-folder.fixture.ts';
import { storiesOf } from '../../base/fixtures/stories.fixture.ts';
import { randomYear } from './random-year.fixture.ts';

const DAYS = process.env.STORIES ? 365 : 70;
const WITHIN_MS = 300_000;

test.each(storiesOf(1))(
  'three people lose nothing, and the disk holds no more than it may: year %i',
  async (seed) => {
    vi.stubEnv('TZ', 'Europe/Berlin');
    const { faults, story } = await randomYear(seed, DAYS, {
      folder: scratchFolder(),
      ...(await startSetting()),
    });
    expect(faults, story).toEqual([]);
  },
  WITHIN_MS,
);
