import { createDeviceWording } from '../../../catalogs/device-wording.ts';
import { isWindows } from '../platform.ts';
import { language } from '../translator.ts';

/** The platform's own words for this computer, for any computer and for the file browser. */
export const { onThis, onAny, onComputer } = createDeviceWording({
  windows: isWindows,
  language: () => language,
});
