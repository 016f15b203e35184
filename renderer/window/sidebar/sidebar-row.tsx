import type { MouseEvent, ReactNode } from 'react';
import type { Route } from '../../../main/shell/windows/window-tabs.ts';
import { isCommandKey } from '../../kit/platform.ts';
import type { WindowActions } from '../window-actions.ts';
import styles from './sidebar.module.css';

interface SidebarRowProps {
  icon: ReactNode;
  label: string;
  current: boolean;
  /** Where the row leads, so that it can open elsewhere too. */
  route: Route;
  actions: WindowActions;
  onOpen: () => void;
  /** What the end of the row says. */
  children?: ReactNode;
}

export function SidebarRow({ icon, label, current, route, actions, onOpen, children }: SidebarRowProps) {
  function click({ nativeEvent }: MouseEvent) {
    if (!isCommandKey(nativeEvent)) onOpen();
    else actions.openPageElsewhere(route, nativeEvent.shiftKey ? 'window' : 'tab');
  }

  return (
    <button
      type="button"
      className={styles.row}
      aria-current={current ? 'page' : undefined}
      title={label}
      onClick={click}
      onContextMenu={(event) => {
        event.preventDefault();
        actions.showOpenMenu(route);
      }}
    >
      {icon}
      <span className={styles.label}>{label}</span>
      {children && <span className={styles.badge}>{children}</span>}
    </button>
  );
}
