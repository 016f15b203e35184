import { t } from '../translator.ts';
import styles from './skeleton.module.css';

/** Of running text, in per cent of its column. */
const LINE_WIDTHS = [100, 66, 75, 92, 50, 83, 60];
const lineWidth = (place: number) => LINE_WIDTHS[place % LINE_WIDTHS.length] ?? 100;

const SHAPES = { list: ListShape, detail: DetailShape, turns: TurnsShape, text: TextShape, page: TextShape };

interface SkeletonProps {
  kind: keyof typeof SHAPES;
  label?: string;
}

/** The shape of what is on its way. */
export function Skeleton({ kind, label = t('ui.loading') }: SkeletonProps) {
  const Shape = SHAPES[kind];
  return (
    <div className={styles.skeleton} data-kind={kind} role="progressbar" aria-label={label}>
      <Shape />
    </div>
  );
}

/** A file or page on its way, which will bring its own margins. */
export function Loading() {
  return <Skeleton kind="page" />;
}

/** A group of settings on its way. */
export function SettingsSkeleton({ rows = 3 }: { rows?: number }) {
  return (
    <div className={styles.skeleton} data-kind="settings" role="progressbar" aria-label={t('ui.loading')}>
      {places(rows).map((row) => (
        <div key={row} className={styles.row}>
          <Bone kind="title" width={36 + ((13 * row) % 24)} />
          <Bone width={52 + ((17 * row) % 30)} />
        </div>
      ))}
    </div>
  );
}

function ListShape() {
  return places(8).map((row) => (
    <div key={row} className={styles.row}>
      <Bone kind="title" width={lineWidth(row) * 0.7} />
      <Bone width={100} />
      <Bone kind="meta" width={28} />
    </div>
  ));
}

function DetailShape() {
  return (
    <>
      <div className={styles.row}>
        <Bone kind="heading" width={55} />
        <Bone kind="meta" width={28} />
      </div>
      <TurnsShape />
    </>
  );
}

function TurnsShape() {
  return places(5).map((turn) => (
    <div key={turn} className={styles.row}>
      <div className={styles.author}>
        <span className={styles.bone} data-kind="avatar" />
        <span className={styles.bone} data-kind="name" />
      </div>
      {places(1 + (turn % 3)).map((line) => (
        <Bone key={line} width={lineWidth(turn + line)} />
      ))}
    </div>
  ));
}

function TextShape() {
  return places(9).map((line) => <Bone key={line} width={lineWidth(line)} />);
}

function Bone({ kind, width }: { kind?: 'title' | 'heading' | 'meta'; width: number }) {
  return <span className={styles.bone} data-kind={kind} style={{ width: `${width}%` }} />;
}

function places(count: number): number[] {
  return Array.from({ length: count }, (_, place) => place);
}
