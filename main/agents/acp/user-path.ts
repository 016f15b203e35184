/**
 * The search path as the user knows it from a terminal. An application that was started by a click has a much
 * shorter one, without the folders in which developers' tools are installed.
 */
import { homedir } from 'node:os';
import { join, win32 } from 'node:path';
import { runCommand } from './run-command.ts';

const LOOKUP_TIMEOUT_MS = 5_000;
const MARKER = '__NORIVA_PATH__=';
const REGISTRY_PATHS = [
  'HKLM\\SYSTEM\\CurrentControlSet\\Control\\Session Manager\\Environment',
  'HKCU\\Environment',
];

export interface UserSystem {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  timeoutMs?: number;
  run?: typeof runCommand;
}

/** The environment with its search path extended. Nothing is remembered: a tool may have been installed just now. */
export async function withUserPath(system: UserSystem): Promise<NodeJS.ProcessEnv> {
  const { platform, env, timeoutMs = LOOKUP_TIMEOUT_MS, run = runCommand } = system;
  const output: Output = async (program, args) => (await run(program, args, { env, timeoutMs })).stdout;
  const extra = await (platform === 'win32' ? registryPath : loginShellPath)(env, output);
  const key = pathKey(system);
  const delimiter = pathDelimiter(platform);
  const folders = [env[key] ?? '', ...extra, ...knownToolDirs(system)].flatMap((path) =>
    path.split(delimiter),
  );
  return { ...env, [key]: [...new Set(folders.filter(Boolean))].join(delimiter) };
}

export function pathKey({ platform, env }: UserSystem): string {
  return platform === 'win32' ? (nameIn(env, 'PATH') ?? 'Path') : 'PATH';
}

export function pathDelimiter(platform: NodeJS.Platform): string {
  return platform === 'win32' ? ';' : ':';
}

type Output = (program: string, args: string[]) => Promise<string>;

/** A profile may print anything, so the path is marked, and has a line of its own. */
async function loginShellPath(env: NodeJS.ProcessEnv, output: Output): Promise<string[]> {
  const printed = await output(env.SHELL || '/bin/zsh', ['-lic', `printf '\\n${MARKER}%s\\n' "$PATH"`]);
  return [new RegExp(`^${MARKER}(.*)$`, 'm').exec(printed)?.[1] ?? ''];
}

function registryPath(env: NodeJS.ProcessEnv, output: Output): Promise<string[]> {
  const windows = variable(env, 'SystemRoot') ?? variable(env, 'windir') ?? 'C:\\Windows';
  const reg = win32.join(windows, 'System32', 'reg.exe');
  return Promise.all(
    REGISTRY_PATHS.map(async (key) => {
      const printed = await output(reg, ['query', key, '/v', 'Path']);
      const value = /^[ \t]*Path[ \t]+REG_(?:EXPAND_)?SZ(.*)$/im.exec(printed)?.[1] ?? '';
      return value.trim().replace(/%([^%]+)%/g, (written, name: string) => variable(env, name) ?? written);
    }),
  );
}

function knownToolDirs({ platform, env }: UserSystem): string[] {
  const home = env.HOME || homedir();
  if (platform !== 'win32') {
    return [
      join(home, '.local', 'bin'),
      join(home, '.claude', 'local'),
      '/opt/homebrew/bin',
      '/usr/local/bin',
    ];
  }
  const below = (folder: string | undefined, ...path: string[]) =>
    folder ? [win32.join(folder, ...path)] : [];
  return [
    ...below(home, '.local', 'bin'),
    ...below(variable(env, 'APPDATA'), 'npm'),
    ...below(variable(env, 'LOCALAPPDATA'), 'Microsoft', 'WinGet', 'Links'),
  ];
}

/** A variable's name as the environment writes it: on Windows its letter case doesn't count. */
function nameIn(env: NodeJS.ProcessEnv, name: string): string | undefined {
  return Object.keys(env).find((key) => key.toLowerCase() === name.toLowerCase());
}

function variable(env: NodeJS.ProcessEnv, name: string): string | undefined {
  return env[nameIn(env, name) ?? ''];
}
