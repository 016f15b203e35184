import { join } from 'node:path';
import { app, nativeImage } from 'electron';

/** Tells a development run from an installed copy that stands beside it in the dock of a Mac. */
export function showDevelopmentIcon(): void {
  if (!app.dock) return;
  const icon = nativeImage.createFromPath(join(app.getAppPath(), 'resources', 'icon-dev.png'));
  if (!icon.isEmpty()) app.dock.setIcon(icon);
}
