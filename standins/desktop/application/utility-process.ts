/** Programs for Node that run beside the core, with a message channel to it. */
import { type ChildProcess, fork, type Serializable } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Like } from './like.ts';
import { requireReady } from './refusals.ts';

/**
 * Runs in the program before its own code: the core's end of the channel as Electron names it. Messages wait until
 * somebody listens.
 */
const PARENT_PORT = `
import { EventEmitter } from 'node:events';
const port = Object.assign(new EventEmitter(), { postMessage: (message) => process.send(message) });
port.once('newListener', () => process.on('message', (data) => port.emit('message', { data, ports: [] })));
process.parentPort = port;
process.on('disconnect', () => process.exit());`;

class UtilityProcess extends EventEmitter implements Like<Electron.UtilityProcess, UtilityProcess> {
  readonly #program: ChildProcess;

  constructor(program: ChildProcess) {
    super();
    this.#program = program;
    program.on('spawn', () => this.emit('spawn'));
    program.on('message', (message) => this.emit('message', message));
    program.on('exit', (code, signal) => this.#end(code, signal));
  }

  /** As Electron does it: a fatal error of V8 comes first, and whoever reads the output is forgotten with the exit. */
  #end(code: number | null, signal: string | null): void {
    try {
      if (signal === 'SIGABRT') this.emit('error', 'FatalError', 'v8', '');
    } finally {
      this.emit('exit', code ?? 1);
      this.stdout?.removeAllListeners();
      this.stderr?.removeAllListeners();
    }
  }

  get pid(): number | undefined {
    return this.#program.exitCode === null ? this.#program.pid : undefined;
  }

  get stdout(): NodeJS.ReadableStream | null {
    return this.#program.stdout;
  }

  get stderr(): NodeJS.ReadableStream | null {
    return this.#program.stderr;
  }

  kill = () => this.#program.kill();

  postMessage(message: Serializable): void {
    // What is sent to a program that has just ended is lost without a word, as it is under Electron.
    this.#program.send(message, () => undefined);
  }
}

export const utilityProcess = {
  fork(script: string, args: string[] = [], options: Electron.ForkOptions = {}): UtilityProcess {
    requireReady('utilityProcess');
    const { env = process.env, cwd, execArgv = [], stdio = 'inherit' } = options;
    const [, output, errors] = Array.isArray(stdio) ? stdio : Array(3).fill(stdio);
    return new UtilityProcess(
      fork(script, args, {
        env: { ...env },
        cwd,
        execArgv: [...execArgv, '--import', `data:text/javascript,${encodeURIComponent(PARENT_PORT)}`],
        stdio: ['ignore', output, errors, 'ipc'],
        serialization: 'advanced',
      }),
    );
  },
};
