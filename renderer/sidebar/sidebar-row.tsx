import type { MouseEvent, ReactNode } from 'react';
import type { Route } from '../../main/shell/windows/window-tabs.ts';
import { isCommandKey } from '../kit/platform.ts';
import type { WindowActions } from '../window/actions/window-actions.ts';
import { viewOf } from '../window/navigation/saved-tabs.ts';
import styles from './sidebar.module.css';

interface SidebarRowProps {
  icon: ReactNode;
  label: string;
  /** Where the row leads, here or elsewhere. */
  route: Route;
  /** What is shown belongs to the row. */
  current: boolean;
  /** It is shown as the row would open it, so that a click changes nothing. */
  open?: boolean;
  actions: WindowActions;
  /** What the end of the row says. */
  children?: ReactNode;
}

export function SidebarRow(props: SidebarRowProps) {
  const { icon, label, route, current, open = current, actions, children } = props;

  function click({ nativeEvent }: MouseEvent) {
    if (isCommandKey(nativeEvent)) actions.openPageElsewhere(route, nativeEvent.shiftKey ? 'window' : 'tab');
    else if (!open) actions.navigate(viewOf(route));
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
