import { execFile } from 'node:child_process';

const TIMEOUT_MS = 10_000;
const MOST_OUTPUT_BYTES = 1024 * 1024;

export interface CommandOptions {
  env?: NodeJS.ProcessEnv;
  cwd?: string;
  timeoutMs?: number;
}

export interface CommandResult {
  /** None when it wasn't started, ran out of time or was ended by a signal. */
  code: number | undefined;
  stdout: string;
  stderr: string;
}

/** Runs a program to its end, without a shell. It never fails: the code says how it went. */
export function runCommand(
  program: string,
  args: string[],
  { env = process.env, cwd, timeoutMs = TIMEOUT_MS }: CommandOptions = {},
): Promise<CommandResult> {
  return new Promise<CommandResult>((resolve) => {
    // An interactive shell, which is what reads the user's profile, ignores the polite signal.
    const limits = { timeout: timeoutMs, maxBuffer: MOST_OUTPUT_BYTES, killSignal: 'SIGKILL' } as const;
    const child = execFile(
      program,
      args,
      { env, cwd, windowsHide: true, ...limits },
      (failure, stdout, stderr) => {
        const ownCode = typeof failure?.code === 'number' && !failure.killed ? failure.code : undefined;
        resolve({ code: failure ? ownCode : 0, stdout, stderr });
      },
    );
    child.stdin?.end();
  }).catch(() => ({ code: undefined, stdout: '', stderr: '' }));
}
