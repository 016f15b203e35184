/** The files that a page or a text shows within itself: pictures, sound, styles and fonts. Never source or data. */
import { nameByWord } from '../../base/values/text.ts';
import { MEDIA_TYPES } from '../scheme/content-types.ts';
import { endingOf } from '../uploads/mime-types.ts';
import type { OutputSource } from './output-sources.ts';
import { realFile } from './real-file.ts';

const MAX_OUTPUT_BYTES = 20 * 1024 * 1024;

const NEIGHBOR_TYPES = nameByWord({
  ...MEDIA_TYPES,
  'text/css': 'css',
  'font/woff': 'woff',
  'font/woff2': 'woff2',
  'font/ttf': 'ttf',
  'font/otf': 'otf',
});

export interface Neighbor {
  real: string;
  type: string;
}

export type NeighborCopy = (outputId: string, path: string) => Promise<string>;

/** The path is seen from the shared folder, not from the output. */
export async function besideOf(
  source: OutputSource,
  path: string,
  neighborCopy: NeighborCopy,
): Promise<Neighbor | undefined> {
  const type = NEIGHBOR_TYPES.get(endingOf(path));
  if (!type) return undefined;
  if (source.from === 'folder') {
    const file = await realFile(source.root, path);
    return file && file.size <= MAX_OUTPUT_BYTES ? { real: file.real, type } : undefined;
  }
  const isPlain = path.split('/').every((segment) => segment !== '.' && segment !== '..');
  if (!isPlain || source.output.state !== 'stored') return undefined;
  const real = await neighborCopy(source.output.id, path).catch(() => undefined);
  return real ? { real, type } : undefined;
}
