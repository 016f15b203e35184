import { isFirstTime } from '../../base/first-time.ts';

export interface NotificationPermissionDeps {
  markerPath: string;
  isSupported: () => boolean;
}

/**
 * The system asks for leave at an application's first notification, so the first moment that deserves one passes
 * without: it is only marked, in a file, and the next one may show.
 */
export function createNotificationPermission({ markerPath, isSupported }: NotificationPermissionDeps) {
  let isMarked = false;

  function mark(): boolean {
    const wasMarked = isMarked || !isFirstTime(markerPath);
    isMarked = true;
    return wasMarked;
  }

  return {
    ask: (): void => void mark(),
    ready: (): boolean => mark() && isSupported(),
  };
}
