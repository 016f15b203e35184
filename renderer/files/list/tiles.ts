/** Where each tile of the grid lies. All are of one size, so that only those in sight need to be drawn. */
import type { Box } from '../../kit/lists/list-selection.ts';

export const TILE = { minWidth: 104, height: 148, gap: 8, margin: 8 };

export interface TileGrid {
  columns: number;
  tileWidth: number;
}

export function tileGrid(listWidth: number): TileGrid {
  const width = Math.max(TILE.minWidth, listWidth - 2 * TILE.margin);
  const columns = Math.max(1, Math.floor((width + TILE.gap) / (TILE.minWidth + TILE.gap)));
  return { columns, tileWidth: (width - (columns - 1) * TILE.gap) / columns };
}

export const ROW_OF_TILES = TILE.height + TILE.gap;

export function tileBox({ columns, tileWidth }: TileGrid, place: number): Box {
  const left = TILE.margin + (place % columns) * (tileWidth + TILE.gap);
  const top = Math.floor(place / columns) * ROW_OF_TILES;
  return { left, top, right: left + tileWidth, bottom: top + TILE.height };
}
