import { type ComponentProps, type ReactElement, type ReactNode, useId } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { Toggle } from '../../kit/controls/toggle.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import { t } from '../../kit/translator.ts';
import styles from './row.module.css';

/** What stands before a row's text: an icon, which gets a disc, or a picture of its own, as an avatar or a logo. */
export type Figure = PictureName | ReactElement;

export interface RowText {
  icon?: Figure;
  title: ReactNode;
  detail?: ReactNode;
}

interface RowProps extends RowText {
  /** The control at the end. */
  children?: ReactNode;
}

/** A setting: what it is, a word about it, and its control. */
export function Row({ children, ...text }: RowProps) {
  return (
    <div className={styles.row}>
      <Text {...text} />
      {children && <div className={styles.control}>{children}</div>}
    </div>
  );
}

interface ToggleRowProps extends RowText {
  title: string;
  /** Names the switch, where it isn't the title that does. */
  label?: string;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

export function ToggleRow({ label, checked, disabled, onChange, ...text }: ToggleRowProps) {
  return (
    <Row {...text}>
      <Toggle label={label ?? text.title} checked={checked} disabled={disabled} onChange={onChange} />
    </Row>
  );
}

interface PushRowProps extends RowText {
  /** Before the chevron. */
  trailing?: ReactNode;
  onOpen: () => void;
}

/** Leads to more: a page below this one, a sheet, another window. */
export function PushRow({ trailing, onOpen, ...text }: PushRowProps) {
  return (
    <button type="button" className={styles.row} onClick={onOpen}>
      <Text {...text} />
      <span className={styles.control}>
        {trailing}
        <Icon name="chevronRight" />
      </span>
    </button>
  );
}

interface ActionRowProps {
  /** What the row adds or does, as a rule "plus". */
  icon?: Figure;
  title: string;
  detail?: string;
  disabled?: boolean;
  /** It can't be undone. */
  danger?: boolean;
  onClick: () => void;
}

/** The last row of a list that can grow, or something to do with the whole of it. */
export function ActionRow({ disabled, danger, onClick, ...text }: ActionRowProps) {
  return (
    <button
      type="button"
      className={styles.row}
      data-danger={danger || undefined}
      disabled={disabled}
      onClick={onClick}
    >
      <Text {...text} />
    </button>
  );
}

interface RadioRowProps extends RowText {
  /** The same for all rows of one choice. */
  name: string;
  checked: boolean;
  onChoose: () => void;
}

/** One value of a choice whose values are all in sight: its `RadioRows` name the choice. */
export function RadioRow({ name, checked, onChoose, ...text }: RadioRowProps) {
  const id = useId();
  return (
    <label className={styles.row}>
      <input
        type="radio"
        name={name}
        checked={checked}
        aria-labelledby={`${id}-title`}
        aria-describedby={text.detail ? `${id}-detail` : undefined}
        onChange={onChoose}
      />
      <Text {...text} id={id} />
      <span className={styles.control}>{checked && <Icon name="check" />}</span>
    </label>
  );
}

interface WideRowProps {
  title?: string;
  children: ReactNode;
}

/** A row for what needs its whole width, as an editor does. */
export function WideRow({ title, children }: WideRowProps) {
  return (
    <div className={styles.row} data-wide>
      {title && <b>{title}</b>}
      {children}
    </div>
  );
}

/** A row that is on its way. */
export function SkeletonRow() {
  return (
    <div className={styles.skeleton} role="progressbar" aria-label={t('common.loading')}>
      <span style={{ width: '36%' }} />
      <span style={{ width: '58%' }} />
    </div>
  );
}

/** Stands where a row couldn't be read. */
export function RetryRow({ text, onRetry }: { text: string; onRetry: () => void }) {
  return (
    <div className={styles.row} role="alert">
      <small className={styles.text}>{text}</small>
      <RowButton onClick={onRetry}>{t('common.try-again')}</RowButton>
    </div>
  );
}

interface RowButtonProps extends Omit<ComponentProps<typeof Button>, 'kind' | 'size'> {
  /** It can't be undone. */
  danger?: boolean;
}

export function RowButton({ danger, ...rest }: RowButtonProps) {
  return <Button {...rest} size="small" data-danger={danger || undefined} />;
}

function Text({ icon, title, detail, id }: RowText & { id?: string }) {
  return (
    <>
      {typeof icon === 'string' ? <IconDisc name={icon} /> : icon}
      <span className={styles.text}>
        <b id={id && `${id}-title`}>{title}</b>
        {detail && <small id={id && `${id}-detail`}>{detail}</small>}
      </span>
    </>
  );
}

/** The ground of an icon that stands before a text. Without one it keeps the place. */
export function IconDisc({ name }: { name?: PictureName }) {
  return <span className={styles.disc}>{name && <Icon name={name} />}</span>;
}
