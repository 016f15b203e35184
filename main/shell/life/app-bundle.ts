/** Where a Mac keeps the running application. */
import { posix } from 'node:path';

/** The bundle of a Mac's application, whose program lies in Contents/MacOS of it. */
export function bundleOf(executable: string): string {
  return posix.resolve(executable, '../../..');
}

/** A disk image that was opened, or the copy that macOS runs in place of an application it doesn't trust. */
export function runsFromTemporaryLocation(executable: string): boolean {
  const bundle = bundleOf(executable);
  return bundle.startsWith('/Volumes/') || bundle.includes('/AppTranslocation/');
}
