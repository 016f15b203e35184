/*
 * Shows a list over a preview with a handle between them, a detail page with its head, actions and
 * foot, and a detail whose scroll position is kept while it is replaced. In the last, the buttons
 * are meant to be pressed in order: leave, restore, then load the rows.
 */
import { useState } from 'react';
import { DetailPage } from '../kit/columns/detail-page.tsx';
import type { ScrollMark } from '../kit/columns/detail-scroll.ts';
import { captureDetailScroll, DETAIL_COLUMN, restoreDetailScroll } from '../kit/columns/detail-scroll.ts';
import { useListSplit } from '../kit/columns/list-split.tsx';
import { Button } from '../kit/controls/button.tsx';
import { t } from '../kit/translator.ts';
import styles from './columns.module.css';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

/**
 * The number in front keeps the texts distinct, from '1 …' to '30 …', as they also serve as React
 * keys.
 */
const FILES = Array.from({ length: 30 }, (_, place) => `${place + 1} ${words.title}`);

function ListOverPreview() {
  // Holds the row's place as a string, which is why places are turned into strings before they are
  // compared or set; '0' is the first row.
  const [selected, select] = useState('0');
  const { listRef, listClass, style, handle } = useListSplit(selected);
  return (
    <div className={styles.pane}>
      <div ref={listRef} className={listClass} style={style} role="listbox" aria-label={words.title}>
        {FILES.map((file, place) => (
          <button
            key={file}
            type="button"
            role="option"
            aria-selected={selected === String(place)}
            data-row-id={place}
            onClick={() => select(String(place))}
          >
            {file}
          </button>
        ))}
      </div>
      {handle}
      <p>{words.sentence}</p>
    </div>
  );
}

/** What the window does between leaving a page and coming back to it, with a detail that loads slowly. */
function ReturnedDetail() {
  // Undefined until the page has been left once, and until then the forward button does nothing.
  const [marks, setMarks] = useState<readonly ScrollMark[]>();
  const [visit, setVisit] = useState(0);
  const [rows, setRows] = useState(FILES.length);
  function leave() {
    // Read while the old article still stands; after the next render it is gone, and its position
    // with it.
    setMarks(captureDetailScroll());
    // The new number is the article's key, so React builds a fresh element instead of reusing the
    // scrolled one.
    setVisit(visit + 1);
    // The new article starts empty, so a position can be restored before there are rows to scroll
    // through.
    setRows(0);
  }
  return (
    <>
      <Button onClick={leave}>{t('app.back')}</Button>
      <Button onClick={() => marks && restoreDetailScroll(marks)}>{t('app.forward')}</Button>
      <Button onClick={() => setRows(FILES.length)}>{t('ui.show-more')}</Button>
      <article key={visit} {...DETAIL_COLUMN} className={styles.detail} aria-label={words.title}>
        {FILES.slice(0, rows).map((file) => (
          <p key={file}>{file}</p>
        ))}
      </article>
    </>
  );
}

function Detail() {
  // The fixed box gives the page the same room whatever the window's size.
  return (
    <div style={{ display: 'flex', width: 560, height: 320 }}>
      <DetailPage
        label={words.title}
        head={<h2>{words.longTitle}</h2>}
        actions={<Button size="toolbar">{t('common.edit')}</Button>}
        foot={<p>{words.person}</p>}
      >
        <p>{words.sentence.repeat(8)}</p>
        <p>{words.sentence.repeat(8)}</p>
      </DetailPage>
    </div>
  );
}

export const specimens: Specimens = {
  'List over a preview': ListOverPreview,
  'One thing in full': Detail,
  'Detail that is come back to': ReturnedDetail,
};
