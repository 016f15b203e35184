/** The processes that draw pages, and what they take. Chromium tells which there are, but not whose page each draws. */
import { existsSync, readFileSync } from 'node:fs';
import { browser } from './browser.ts';

let renderers: number[] = [];

/** That of a page which has just been opened: the latest to begin. */
export async function newestRenderer(): Promise<number> {
  const { processInfo } = await browser().devtools.send('SystemInfo.getProcessInfo');
  renderers = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
  return Math.max(0, ...renderers);
}

/** Only Linux says it in a file. Elsewhere none is listed. */
export function rendererMetrics(): Electron.ProcessMetric[] {
  return renderers.flatMap((pid) => {
    const status = `/proc/${pid}/status`;
    const kilobytes = existsSync(status) && /VmRSS:\s+(\d+)/.exec(readFileSync(status, 'utf8'))?.[1];
    if (!kilobytes) return [];
    const workingSetSize = Number(kilobytes);
    return {
      pid,
      type: 'Tab',
      creationTime: 0,
      cpu: { percentCPUUsage: 0, idleWakeupsPerSecond: 0 },
      memory: { workingSetSize, peakWorkingSetSize: workingSetSize },
    };
  });
}
