/** Type-checks every part of the project with its own settings, all at once. */
import { spawn } from 'node:child_process';

const SETTINGS = [
  'main/tsconfig.json',
  'main/bridge/preload/tsconfig.json',
  'tsconfig.shared.json',
  'renderer/tsconfig.json',
  'standins/tsconfig.json',
];

const failed = await Promise.all(SETTINGS.map(check));
process.exitCode = failed.some(Boolean) ? 1 : 0;

function check(settings) {
  return new Promise((resolve) => {
    const compiler = spawn(process.execPath, ['node_modules/typescript/bin/tsc', '-p', settings], {
      stdio: 'inherit',
    });
    compiler.once('exit', resolve);
  });
}
