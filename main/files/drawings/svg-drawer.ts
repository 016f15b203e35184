/**
 * Pictures that are described instead of painted (SVG). A thousand characters of such a description can ask for hours
 * of work and for all of the memory, so no page that a person looks at draws one. A hidden page does, in a process of
 * its own that ends when a picture takes too long or grows too large, and everybody else gets the finished picture.
 */
import { createHash } from 'node:crypto';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import { pause, type Schedule, type Scheduled } from '../../base/schedule.ts';
import { isRecord } from '../../base/values/stored-values.ts';
import { DRAWING_SCRIPT } from './drawing-script.ts';

export const MAX_SVG_BYTES = 10 * 1024 * 1024;
const CHECK_MS = 100;
const MAX_CHECKS = 50;
const MAX_PROCESS_BYTES = 1024 ** 3;
const MAX_KEPT_BYTES = 32 * 1024 * 1024;
const REST_MS = 60_000;

export interface Drawing {
  png: Buffer;
  /** In which the picture is shown; the PNG is finer. */
  width: number;
  height: number;
  /** It names no size of its own, and takes the room that there is. */
  fills: boolean;
}

/** Nothing for what is no picture, or none that can be drawn in time. It is drawn for so many pixels of room. */
export type DrawSvg = (svg: Uint8Array, room?: number) => Promise<Drawing | undefined>;

const WINDOW = 2048;
const LOGO = 128;

/** A page that is never seen, in a process that draws for nobody else. */
export interface DrawingPage {
  run: (script: string) => Promise<unknown>;
  /** What its process has taken of the memory. */
  bytes: () => number;
  close: () => void;
  /** In the middle of its work, when it no longer listens. */
  kill: () => void;
}

export interface SvgDrawerDeps {
  openPage: () => Promise<DrawingPage>;
  schedule: Schedule;
}

export function createSvgDrawer({ openPage, schedule }: SvgDrawerDeps): DrawSvg {
  const inTurn = oneAtATime();
  const drawn = new Map<string, Promise<Drawing | undefined>>();
  let keptBytes = 0;
  let page: DrawingPage | undefined;
  let resting: Scheduled | undefined;

  function forget(): void {
    drawn.clear();
    keptBytes = 0;
  }

  function rest(): void {
    page?.close();
    page = undefined;
    forget();
  }

  async function draw(svg: Uint8Array, room: number): Promise<Drawing | undefined> {
    resting?.cancel();
    try {
      page ??= await openPage();
      const address = `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`;
      const work = page.run(`(${DRAWING_SCRIPT})(${room}, ${JSON.stringify(address)})`);
      const drawing = readDrawing(await withinLimits(page, work));
      keptBytes += drawing?.png.length ?? 0;
      if (keptBytes > MAX_KEPT_BYTES) forget();
      return drawing;
    } catch {
      const stuck = page;
      page = undefined;
      stuck?.kill();
      return undefined;
    } finally {
      resting = schedule(rest, REST_MS);
    }
  }

  async function withinLimits(page: DrawingPage, work: Promise<unknown>): Promise<unknown> {
    let isDone = false;
    async function watch(): Promise<never> {
      for (let check = 0; check < MAX_CHECKS && page.bytes() < MAX_PROCESS_BYTES; check += 1) {
        await pause(schedule, CHECK_MS);
        if (isDone) break;
      }
      throw new Error('The picture is too much to draw.');
    }
    return Promise.race([work, watch()]).finally(() => {
      isDone = true;
    });
  }

  return async (svg, room = WINDOW) => {
    const key = `${room} ${createHash('sha256').update(svg).digest('base64')}`;
    const drawing = drawn.get(key) ?? inTurn(() => draw(svg, room));
    drawn.set(key, drawing);
    return drawing;
  };
}

function readDrawing(answer: unknown): Drawing | undefined {
  if (!isRecord(answer)) return undefined;
  const { png, width, height, fills } = answer;
  if (typeof png !== 'string' || typeof width !== 'number' || typeof height !== 'number') return undefined;
  return { png: Buffer.from(png, 'base64'), width, height, fills: fills === true };
}

/** A logo's data address as pages may show it. Its type comes from a server, and may be no plain word. */
export async function finishedPicture(address: string, drawSvg: DrawSvg): Promise<string | undefined> {
  const [, type, bytes = ''] = /^data:(image\/[\w.+-]+);base64,(.*)$/i.exec(address) ?? [];
  if (type?.toLowerCase() !== 'image/svg+xml') return type && address;
  const drawing = await drawSvg(Buffer.from(bytes, 'base64'), LOGO);
  return drawing && `data:image/png;base64,${drawing.png.toString('base64')}`;
}
