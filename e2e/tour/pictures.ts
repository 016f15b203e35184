/** The tour for the eye: a picture of each stop. */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { APP_LANGUAGES } from '../../catalogs/languages.ts';
import { startApplication } from '../../standins/desktop/driver/driver.ts';
import { WALLPAPER } from '../../standins/desktop/windows/wallpaper.ts';
import { startServices } from '../../standins/services/services.ts';
import { type Tour, walk } from './walk.ts';
import { WALKS } from './walks.ts';

/**
 * Languages and places are read from the lists the tour itself uses, so a new stop shows up here
 * without an edit.
 */
const USAGE = `npm run tour -- [--size 820x520] [--language ja] [--system mac] [places]

Languages: ${APP_LANGUAGES.join(', ')}. Systems: windows, mac. A place is chosen by the beginning of its name:
${WALKS.flat()
  .map(({ name }) => name)
  .join(', ')}`;

const SYSTEMS = { windows: 'win32', mac: 'darwin' } as const;

/**
 * A choice that can't be resolved prints the usage and sets the exit code instead of throwing. An
 * option that parseArgs doesn't know throws before that.
 */
export async function takePictures(args: string[], folder: string): Promise<void> {
  const { platform, language, size, walks } = choicesIn(args);
  if (!platform || !language || !size || walks.length === 0) {
    console.error(USAGE);
    process.exitCode = 1;
    return;
  }
  // For example mac-ja-820. The height is left out, so sizes of the same width share a folder.
  const album = join(folder, `${platform === 'darwin' ? 'mac' : 'windows'}-${language}-${size.width}`);
  mkdirSync(album, { recursive: true });
  // One after another, each walk with services and an application of its own, so that nothing done
  // in one walk shows in the next.
  for (const stops of walks) await picture({ platform, language, size, stops }, album);
}

async function picture(
  { platform, language, size, stops }: Omit<Tour, 'application' | 'services'>,
  album: string,
) {
  // The services come first because the application is started with their origin.
  const services = await startServices();
  const system = { languages: [language] };
  const application = await startApplication({ services: services.origin, platform, system });
  try {
    await walk({ application, services, platform, language, size, stops }, async (stop, page, colours) => {
      const path = join(album, `${stop.name}-${colours}.png`);
      const devtools = await page.context().newCDPSession(page);
      // Chromium paints this colour wherever the page has no background of its own, so a
      // see-through window is pictured on the wallpaper's colour.
      await devtools.send('Emulation.setDefaultBackgroundColorOverride', { color: WALLPAPER[colours] });
      await page.screenshot({ path });
      console.log(path);
    });
  } finally {
    // Also runs when a stop fails. The application goes before the services it talks to.
    await application.stop();
    await services.stop();
  }
}

/**
 * Leaves undefined whatever it doesn't recognise; takePictures checks for that.
 */
function choicesIn(args: string[]) {
  const text = { type: 'string' } as const;
  const options = { size: text, language: text, system: text };
  const { values, positionals: places } = parseArgs({ args, options, allowPositionals: true });
  const { size = '1180x760', language = 'en', system = 'windows' } = values;
  // “820x520” gives 820 and 520. “820” leaves the height undefined and “axb” gives NaN twice; both
  // make the size undefined below.
  const [width, height] = size.split('x').map(Number);
  // Languages and places match by their beginning: “cards-mail” also chooses “cards-mail-edited”.
  // Walks left without a stop are dropped, so no application starts for them.
  return {
    platform: Object.entries(SYSTEMS).find(([name]) => name === system)?.[1],
    language: APP_LANGUAGES.find((each) => each.startsWith(language)),
    size: width && height ? { width, height } : undefined,
    walks: WALKS.map((stops) =>
      stops.filter(({ name }) => places.length === 0 || places.some((place) => name.startsWith(place))),
    ).filter((stops) => stops.length > 0),
  };
}
