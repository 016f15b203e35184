import { useEffect, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { IconDisc } from '../rows/row.tsx';
import styles from './app-icon.module.css';

/** By the application's path, for as long as the window's page lives. One without an icon may get one later. */
const appIcons = new Map<string, string>();

export function AppIcon({ path }: { path: string | null }) {
  const { core } = useApi();
  const [, show] = useState<string>();
  const known = path === null ? undefined : appIcons.get(path);

  useEffect(() => {
    if (path === null || known) return;
    let isWanted = true;
    core.meetingAppIcon(path).then(
      (icon) => {
        if (icon) appIcons.set(path, icon);
        if (icon && isWanted) show(icon);
      },
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [core, path, known]);

  if (path === null) return <IconDisc name="mic" />;
  return known ? <img className={styles.icon} src={known} alt="" draggable={false} /> : <IconDisc />;
}
