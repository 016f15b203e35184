import type { ReactNode } from 'react';
import { ApiProvider } from '../../kit/api.tsx';
import type { ViewerProps } from '../../viewers/frame/viewer.ts';
import { bridgeWith } from './bridge.ts';
import styles from './file-place.module.css';

const library = bridgeWith({ 'cache.get': () => null, 'app.openExternal': () => {} });

/** Where a file is shown, as a pane of the window would show it. */
export function FilePlace({ children }: { children: ReactNode }) {
  return (
    <ApiProvider api={library}>
      <div className={styles.place}>{children}</div>
    </ApiProvider>
  );
}

export function Reading({ children }: { children: ReactNode }) {
  return <div className={styles.reading}>{children}</div>;
}

/** As the core would serve it: only its address is another. */
export function copyOf(name: string, url: string): ViewerProps {
  return { file: { id: url, name }, url, onRetry: () => {} };
}
