/*
 * Draws the files as a grid of tiles, a range of them at a time, and lets a band be pulled over
 * them to pick several. useDrawnFiles supplies the range, the columns and the grid's measurements.
 * useMarquee gets a box for each file and returns the band with the handlers for the list box. The
 * band finds tiles by reckoned boxes and not by their elements, so the styles have to agree with
 * tileBox.
 */
import { memo } from 'react';
import { formatBytes } from '../../kit/formats/time.ts';
import rowStyles from '../../kit/lists/rows.module.css';
import { t } from '../../kit/translator.ts';
import type { FileListProps } from './file-list.tsx';
import { FileOption, type FileOptionProps } from './file-option.tsx';
import { FileThumb } from './file-thumb.tsx';
import styles from './file-tiles.module.css';
import { ROW_OF_TILES, TILE, tileBox } from './tiles.ts';
import { useDrawnFiles } from './use-drawn-files.ts';
import { useMarquee } from './use-marquee.ts';

export function FileTiles({ files, order, refs, selection, handlers, onKeyDown }: FileListProps) {
  const { selected, selecting, multi, pick } = selection;
  const drawn = useDrawnFiles(order, 'grid', refs);
  const { grid } = drawn;
  const marquee = useMarquee({
    selected,
    // Boxes are made for all files, also those that aren't drawn, so place is the index in files
    // and not in the drawn slice. Without a grid there is nothing to hit.
    tiles: () => (grid ? files.map(({ id }, place) => ({ id, box: tileBox(grid, place) })) : []),
    pick,
  });
  const { band } = marquee;

  // The grid puts no gap after its last row. The bottom margin makes that row, too, take up
  // ROW_OF_TILES before the spacer below begins.
  return (
    <div
      ref={drawn.attach}
      className={`${rowStyles.tiles} ${styles.tiles}`}
      role="listbox"
      aria-label={t('files.title')}
      aria-multiselectable
      tabIndex={0}
      data-several={multi || undefined}
      onKeyDown={onKeyDown}
      {...marquee.handlers}
    >
      <div style={{ height: drawn.before }} />
      <div
        className={styles.grid}
        style={{
          gridTemplateColumns: `repeat(${drawn.columns}, minmax(0, 1fr))`,
          gridAutoRows: TILE.height,
          gap: TILE.gap,
          marginInline: TILE.margin,
          marginBottom: ROW_OF_TILES - TILE.height,
        }}
      >
        {files.slice(drawn.start, drawn.end).map((file, place) => (
          <FileTile
            key={file.id}
            file={file}
            place={drawn.start + place + 1}
            of={files.length}
            selected={selected.has(file.id)}
            selecting={selecting}
            handlers={handlers}
          />
        ))}
      </div>
      <div style={{ height: drawn.after }} />
      {band && (
        <div
          className={styles.band}
          style={{
            left: band.left,
            top: band.top,
            width: band.right - band.left,
            height: band.bottom - band.top,
          }}
        />
      )}
    </div>
  );
}

/**
 * Unlike a row, a tile gets no measure callback, as TILE.height fixes its height.
 */
const FileTile = memo(function FileTile(props: FileOptionProps) {
  const { file } = props;
  return (
    <FileOption {...props}>
      <FileThumb file={file} size="tile" />
      <strong title={file.name}>{file.name}</strong>
      <small>{formatBytes(file.size)}</small>
    </FileOption>
  );
});
