/** Where the person left the pill, and whether they left it open. It lasts from one meeting and start to the next. */
import { readFileSync } from 'node:fs';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import { patientlySync, replaceFile } from '../../base/replace-file.ts';
import { isFiniteNumber, parsedRecord, type StoredRecord } from '../../base/values/stored-values.ts';

/** In fractions of the work area, so that it fits any display: of the window's top, or of the body's middle. */
export type PillPlace =
  { edge: 'left' | 'right'; topFraction: number } | { edge: 'bottom'; alongFraction: number };

export type PanelPlacement = PillPlace & {
  open: boolean;
  /** Of the open panel on a side edge. */
  panelHeight?: number;
};

const DEFAULT_PLACEMENT = { edge: 'right', topFraction: 0.3, open: false } satisfies PanelPlacement;

export function parsePlacement(text: string | undefined): PanelPlacement {
  const saved = parsedRecord(text);
  const place: PillPlace =
    saved.edge === 'bottom'
      ? { edge: 'bottom', alongFraction: fractionOf(saved.alongFraction) ?? 0.5 }
      : {
          edge: saved.edge === 'left' ? 'left' : DEFAULT_PLACEMENT.edge,
          topFraction: fractionOf(saved.topFraction) ?? DEFAULT_PLACEMENT.topFraction,
        };
  return { ...place, open: saved.open === true, ...savedHeight(saved) };
}

function fractionOf(value: unknown): number | undefined {
  return isFiniteNumber(value) && value >= 0 && value <= 1 ? value : undefined;
}

function savedHeight({ panelHeight }: StoredRecord): Pick<PanelPlacement, 'panelHeight'> {
  return isFiniteNumber(panelHeight) && panelHeight > 0 ? { panelHeight } : {};
}

export interface KeptPlacement {
  get: () => PanelPlacement;
  /** Holds at once. A file that can't be written costs no more than the place at the next start. */
  save: (placement: PanelPlacement) => void;
}

export function keepPlacement(file: string | undefined): KeptPlacement {
  const inTurn = oneAtATime();
  let placement = parsePlacement(file && readIfThere(file));
  return {
    get: () => placement,
    save(next) {
      placement = next;
      if (file) inTurn(() => replaceFile(file, JSON.stringify(next))).catch(() => undefined);
    },
  };
}

function readIfThere(file: string): string | undefined {
  try {
    return patientlySync(() => readFileSync(file, 'utf8'));
  } catch {
    return undefined;
  }
}
