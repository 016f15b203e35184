/** The number of things that wait for the person, on the buttons of the main windows in the Windows taskbar. */
import { t } from '../../../catalogs/app-language.ts';

export interface TaskbarBadgeDeps<Picture> {
  image: (label: string) => Picture;
}

interface BadgedWindow<Picture> {
  setOverlayIcon(picture: Picture | null, description: string): void;
  once(event: 'closed', listener: () => void): unknown;
  on(event: 'show', listener: () => void): unknown;
}

export function createTaskbarBadge<Picture>({ image }: TaskbarBadgeDeps<Picture>) {
  const windows = new Set<BadgedWindow<Picture>>();
  let count = 0;

  function show(window: BadgedWindow<Picture>): void {
    const label = badgeLabel(count);
    if (label) window.setOverlayIcon(image(label), t('notify.waiting', { count }));
    else window.setOverlayIcon(null, '');
  }

  return {
    setBadgeCount(waiting: number): void {
      count = waiting;
      for (const window of windows) show(window);
    },
    add(window: BadgedWindow<Picture>): void {
      windows.add(window);
      window.once('closed', () => windows.delete(window));
      const showAny = () => {
        if (count > 0) show(window);
      };
      showAny();
      // The number belongs to the button, and each time that a window is shown it gets a new one.
      window.on('show', showAny);
    },
  };
}

export function badgeLabel(count: number): string | undefined {
  if (count <= 0) return undefined;
  return count > 9 ? '9+' : String(count);
}
