import { Component, type ReactNode } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './root-error-boundary.module.css';

/** The last resort: after any error of a drawing below it, the window can only start again. */
export class RootErrorBoundary extends Component<{ children: ReactNode }, { failed: boolean }> {
  static getDerivedStateFromError() {
    return { failed: true };
  }

  override state = { failed: false };

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      <div className={styles.crashed} role="alert">
        <p>{t('app.crashed')}</p>
        <Button kind="primary" onClick={() => location.reload()}>
          {t('app.reload')}
        </Button>
      </div>
    );
  }
}
