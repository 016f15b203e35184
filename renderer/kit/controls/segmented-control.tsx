import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import styles from './segmented-control.module.css';

export interface Segment<Value extends string> {
  value: Value;
  label: string;
  /** Shown after the label, also when there are none. */
  count?: number;
  /** A picture before the label. */
  leading?: ReactNode;
  trailing?: ReactNode;
}

interface SegmentedControlProps<Value extends string> {
  options: readonly Segment<Value>[];
  value: Value;
  onChange: (value: Value) => void;
  label: string;
  /** The segments are values to choose from, not views to switch between. */
  radio?: boolean;
  /** As wide as its segments, instead of sharing the row among them. */
  fitted?: boolean;
  className?: string;
}

/** One choice of a few, all in sight, with a thumb that slides under the chosen one. */
export function SegmentedControl<Value extends string>(props: SegmentedControlProps<Value>) {
  const { options, value, onChange, label, radio = false, fitted = false, className } = props;
  const track = useRef<HTMLDivElement>(null);
  const thumb = useRef<HTMLSpanElement>(null);
  const [placed, setPlaced] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: they move the chosen segment
  useLayoutEffect(() => {
    if (!track.current) return;
    // It also tells the first size, once the page is laid out and before anyone sees it.
    const sizes = new ResizeObserver(() => placeThumb(track.current, thumb.current));
    sizes.observe(track.current);
    return () => sizes.disconnect();
  }, [value, options.length]);

  // Only once it stands somewhere does the thumb slide.
  useEffect(() => {
    const frame = requestAnimationFrame(() => setPlaced(true));
    return () => cancelAnimationFrame(frame);
  }, []);

  const semantics = { role: radio ? 'radiogroup' : 'tablist', 'aria-label': label };
  return (
    <div
      ref={track}
      className={className ? `${styles.track} ${className}` : styles.track}
      data-fitted={fitted || undefined}
      {...semantics}
    >
      <span ref={thumb} className={styles.thumb} data-placed={placed || undefined} />
      {options.map((option) => (
        <button
          key={option.value}
          type="button"
          {...(radio
            ? { role: 'radio', 'aria-checked': option.value === value }
            : { role: 'tab', 'aria-selected': option.value === value })}
          onClick={() => onChange(option.value)}
        >
          {option.leading}
          {/* The bold form keeps its room, so that choosing moves nothing. */}
          <span className={styles.label} data-text={option.label}>
            {option.label}
          </span>
          {option.count !== undefined && <span className={styles.count}>{option.count}</span>}
          {option.trailing}
        </button>
      ))}
    </div>
  );
}

function placeThumb(track: HTMLElement | null, thumb: HTMLElement | null) {
  const chosen = track?.querySelector<HTMLElement>('[aria-selected="true"], [aria-checked="true"]');
  if (!track || !chosen || !thumb) return;
  const { left, width } = chosen.getBoundingClientRect();
  thumb.style.left = `${left - track.getBoundingClientRect().left}px`;
  thumb.style.width = `${width}px`;
}
