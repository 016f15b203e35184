/** What runs on the machine for one home folder, whoever started it. */
import { execFileSync } from 'node:child_process';
import installed from '../standins/programs/installed.json';

export interface Process {
  pid: number;
  command: string;
}

/** By their environment, which every program has from the application. */
export function processesOf(home: string): Process[] {
  const all = execFileSync('ps', ['axeww', '-o', 'pid=,command='], { encoding: 'utf8', maxBuffer: 2 ** 28 });
  return all
    .split('\n')
    .filter((line) => line.includes(`NORIVA_HOME_FOLDER=${home}`))
    .map((line) => ({ pid: Number.parseInt(line, 10), command: line.trim().slice(0, 200) }));
}

/** The agent daemon and the native helpers. */
export function programsOf(home: string): Process[] {
  const names = Object.values(installed).map((path) => path.split('/').at(-1) ?? path);
  return processesOf(home).filter(({ command }) => names.some((name) => command.includes(`/${name}`)));
}
