/** What the system says of clock and home region, which pages can't ask themselves. */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import type { HourCycle } from '../bridge/tables/bridge-object.ts';

const THANKSGIVING_REGIONS = ['US', 'PR', 'GU', 'VI', 'AS', 'MP', 'UM'];

/** Reads one of the user's defaults on macOS. */
export type ReadUserDefault = (key: string) => boolean;

export function systemHourCycle(
  platform: NodeJS.Platform,
  readUserDefault: ReadUserDefault,
  readShortTime = readWindowsShortTime,
): HourCycle | undefined {
  if (platform === 'win32') return shortTimeHourCycle(readShortTime());
  if (platform !== 'darwin') return undefined;
  try {
    if (readUserDefault('AppleICUForce24HourTime')) return 'h23';
    return readUserDefault('AppleICUForce12HourTime') ? 'h12' : undefined;
  } catch {
    return undefined;
  }
}

/** Windows answers through a program of its own: it is asked anew for each main window, and not for every text. */
export function createHourCycle(platform: NodeJS.Platform, readUserDefault: ReadUserDefault) {
  let answer: { hourCycle?: HourCycle } | undefined;

  function read(): HourCycle | undefined {
    answer = { hourCycle: systemHourCycle(platform, readUserDefault) };
    return answer.hourCycle;
  }

  return { read, last: () => (platform === 'win32' && answer ? answer.hourCycle : read()) };
}

export function shortTimeHourCycle(format: string | undefined): HourCycle | undefined {
  const pattern = (format ?? '').replace(/'[^']*(?:'|$)/g, '');
  if (pattern.includes('H')) return 'h23';
  return pattern.includes('h') ? 'h12' : undefined;
}

export function systemRegion(
  platform: NodeJS.Platform,
  localeCountry: string,
  readGeoName = readWindowsGeoName,
): string | undefined {
  return platform === 'win32' ? readGeoName() : localeCountry || undefined;
}

export function isThanksgivingRegion(region: string | undefined): boolean {
  return region !== undefined && THANKSGIVING_REGIONS.includes(region.toUpperCase());
}

const INTERNATIONAL = String.raw`HKCU\Control Panel\International`;

export function readWindowsShortTime(): string | undefined {
  return registryText(INTERNATIONAL, 'sShortTime', /^\s*sShortTime\s+REG_SZ\s+(.+?)\s*$/m);
}

export function readWindowsGeoName(): string | undefined {
  return registryText(String.raw`${INTERNATIONAL}\Geo`, 'Name', /^\s*Name\s+REG_SZ\s+(\S+)\s*$/m);
}

function registryText(key: string, name: string, line: RegExp): string | undefined {
  try {
    const output = execFileSync(registryTool(), ['query', key, '/v', name], {
      encoding: 'utf8',
      timeout: 5000,
      windowsHide: true,
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    return line.exec(output)?.[1];
  } catch {
    return undefined;
  }
}

/**
 * The registry's program by its full path: Windows looks in the current folder first, where anybody may have put a
 * "reg.exe".
 */
export function registryTool(): string {
  return join(process.env.SystemRoot ?? String.raw`C:\Windows`, 'System32', 'reg.exe');
}
