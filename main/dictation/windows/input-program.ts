/** Finds and starts the program that watches the keys, reads the focus and pastes on Windows. */
import { type Installation, programAt, startLineProgram } from '../../base/line-program.ts';
import { schedule } from '../../base/schedule.ts';

/** From the closing of its input to its kill. */
export const END_GRACE_MS = 5000;

export interface InputProgram {
  write: (line: string) => void;
  onLine: (listener: (line: string) => void) => void;
  /** Also when it could not start, and then maybe twice. */
  onExit: (listener: () => void) => void;
  end: () => void;
}

export function inputEntry(
  installation: Installation,
  exists?: (path: string) => boolean,
): string | undefined {
  return programAt(installation, 'win-input', 'NorivaInput.exe', exists);
}

export function launchInput(path: string, log: (line: string) => void): InputProgram {
  const program = startLineProgram(path, (message) => log(`[dictation] input helper: ${message}`));
  return {
    ...program,
    onExit: program.onEnd,
    end() {
      program.closeInput();
      schedule(program.kill, END_GRACE_MS);
    },
  };
}
