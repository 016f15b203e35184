/*
 * Lays out the head of a conversation from two independent, optional sources. `top` brings the
 * chip, column toggle, menu and tabs; `companion` brings the buttons to expand and close. With
 * neither, only the title is left in the toolbar.
 */
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { t } from '../../kit/translator.ts';
import { MoreMenu } from './more-menu.tsx';
import styles from './top-bar.module.css';
import type { ConversationTopProps } from './top-inputs.ts';
import { TopTitle } from './top-title.tsx';

/** The head of an agent's conversation: where it came from, where it runs, and what can be done with it. */
export function ConversationTop(props: ConversationTopProps) {
  // Any `companion` can be expanded, but the close button appears only if it also has `onClose`.
  // The title receives all the props, these two included.
  const { top, companion } = props;
  return (
    <>
      <Toolbar
        actions={
          <>
            {top?.chip}
            {top?.columnToggle}
            {top && <MoreMenu top={top} />}
            {companion && (
              <IconButton icon="expand" label={t('agent.open-middle')} onClick={companion.onExpand} />
            )}
            {companion?.onClose && (
              <IconButton icon="close" label={t('agent.close')} onClick={companion.onClose} />
            )}
          </>
        }
      >
        <TopTitle {...props} />
      </Toolbar>
      {top?.tabs && <div className={styles.tabs}>{top.tabs}</div>}
    </>
  );
}
