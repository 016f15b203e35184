/** The headings of the sidebar. Each folds what stands under it. */
import type { MouseEvent, ReactNode, Ref } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './headers.module.css';

interface HeaderProps {
  ref?: Ref<HTMLDivElement>;
  title: string;
  open: boolean;
  onFold: () => void;
  menu?: ReactNode;
}

export function SectionHeader({ ref, title, open, onFold, menu }: HeaderProps) {
  return (
    <div ref={ref} className={styles.header} data-closed={!open || undefined}>
      <h2 className={styles.title}>{title}</h2>
      <span className={styles.end}>
        {menu}
        <FoldButton title={title} open={open} onFold={onFold} />
      </span>
    </div>
  );
}

function FoldButton({ title, open, onFold }: HeaderProps) {
  const label = foldLabel(title, open);
  return (
    <button
      type="button"
      className={styles.small}
      aria-label={label}
      aria-expanded={open}
      title={label}
      onClick={onFold}
    >
      <Icon name="chevronDown" className={styles.chevron} />
    </button>
  );
}

interface SubHeaderProps extends HeaderProps {
  /** A dragged thread finds the heading by it. */
  group?: string;
  /** What the fold button calls the group, where the title says more. */
  foldTitle?: string;
  /** Stands for the rows while they are folded away. */
  signal?: ReactNode;
  onContextMenu?: () => void;
  children?: ReactNode;
}

export function SubHeader(props: SubHeaderProps) {
  const { ref, group, title, foldTitle = title, open, onFold, signal, menu, onContextMenu, children } = props;

  function showMenu(event: MouseEvent) {
    if (!onContextMenu) return;
    event.preventDefault();
    onContextMenu();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the menu key reaches it from the fold button inside
    <div
      ref={ref}
      className={styles.header}
      data-group={group}
      data-closed={!open || undefined}
      onContextMenu={showMenu}
    >
      <button
        type="button"
        className={styles.fold}
        title={foldLabel(foldTitle, open)}
        aria-expanded={open}
        onClick={onFold}
      >
        <span className={styles.title} title={title} aria-hidden="true">
          {title}
        </span>
        <Icon name="chevronDown" className={styles.chevron} />
      </button>
      {children}
      <span className={styles.end}>
        {menu}
        <span className={styles.signal}>{!open && signal}</span>
      </span>
    </div>
  );
}

function foldLabel(title: string, open: boolean): string {
  return t(open ? 'sidebar.fold.hide' : 'sidebar.fold.show', { title });
}
