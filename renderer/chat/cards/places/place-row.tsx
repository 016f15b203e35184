/*
 * Draws one place as a row that opens its directions on a click, Enter or Space, and reports its
 * index while the pointer or the focus is on it. The details and the travel text are worked out
 * once, then used both for the visible words and for the label that a screen reader speaks. Badge
 * also serves the markers on the map.
 */
import { Fragment, type KeyboardEvent } from 'react';
import type { Place, PlaceSearch } from '../../../../main/library/transcript/place-search.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { detailSegments, travelText } from './place-words.ts';
import styles from './places.module.css';

interface PlaceRowProps {
  place: Place;
  index: number;
  search: PlaceSearch;
  onOpen: () => void;
  /**
   * Gets undefined when the pointer or the focus leaves the row.
   */
  onHover: (index: number | undefined) => void;
}

export function PlaceRow({ place, index, search, onOpen, onHover }: PlaceRowProps) {
  const details = detailSegments(place);
  const travel = travelText(place, search.travelMode);
  const enter = () => onHover(index);
  const leave = () => onHover(undefined);
  // A click does nothing while text is selected, or letting go of the mouse after dragging over a
  // name would open the link.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button's words can't be selected, and a name is there to be copied
    <div
      role="button"
      tabIndex={0}
      className={styles.row}
      title={t('noriva-ai.places.directions-in-maps')}
      aria-label={[place.name, ...details.map(({ text }) => text), travel].filter(Boolean).join(', ')}
      onClick={() => !getSelection()?.toString() && onOpen()}
      onKeyDown={activate(onOpen)}
      onMouseEnter={enter}
      onMouseLeave={leave}
      onFocus={enter}
      onBlur={leave}
    >
      <Badge index={index} closed={place.openNow === false} />
      <div className={styles.words}>
        <div className={styles.name}>{place.name}</div>{' '}
        <div className={styles.details}>
          {details.map(({ text, tone }, at) => (
            <Fragment key={text}>
              {at > 0 && ' · '}
              <span data-tone={tone}>{text}</span>
            </Fragment>
          ))}
        </div>
      </div>{' '}
      {travel && <span className={styles.travel}>{travel}</span>}
      <Icon name="arrowUpRight" className={styles.arrow} />
    </div>
  );
}

/** The number by which a row and its marker are told to be one place. */
export function Badge({ index, closed }: { index: number; closed: boolean }) {
  // Index 0 shows as 1. An open place gets no data-closed at all, because React would write false
  // out as "false" and a style that asks only for the attribute would still match.
  return <span className={styles.badge} data-number={index + 1} data-closed={closed || undefined} />;
}

function activate(action: () => void) {
  return (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Space would otherwise scroll the page as well.
    event.preventDefault();
    action();
  };
}
