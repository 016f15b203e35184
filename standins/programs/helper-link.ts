/** What the macOS helper and the Windows input helper hear of the computer, and what they do to it. */
import { createInterface } from 'node:readline';
import type { PermissionState } from '../../main/dictation/dictation-permissions.ts';
import type { HelperPanelMessage } from '../../main/meetings/helper/helper-protocol.ts';
import { linkToComputer } from './computer-link.ts';

/** The field of another application that has the focus. */
export type FieldKind = 'plain' | 'secure' | 'readOnly';

export interface Surroundings {
  field: FieldKind;
  microphone: PermissionState;
  accessibility: PermissionState;
}

export type PillButton = 'accept' | 'decline' | 'pause' | 'resume' | 'end' | 'discard';

/** What the helper's pill shows. */
export interface Pill {
  /** The application whose call it offers to take notes of. */
  offer?: string;
  meeting?: { meetingId: string; appName: string; paused: boolean };
  lines: string[];
  notes: string;
  /** What became of the last meeting's notes. */
  outcome?: string;
}

export type ToHelper =
  | ({ type: 'surroundings' } & Surroundings)
  /** Keys are named as Windows names them, on a Mac too. */
  | { type: 'key'; vk: number; scan: number; down: boolean }
  | { type: 'ring'; down: boolean }
  | { type: 'pill'; button: PillButton }
  | { type: 'panel'; message: HelperPanelMessage }
  | { type: 'crash' };

export type FromHelper =
  | { type: 'watching'; keys: boolean }
  | { type: 'type'; text: string }
  | { type: 'copy'; text: string }
  | { type: 'askMicrophone' }
  | { type: 'ring'; connected: boolean }
  | ({ type: 'pill' } & Pill);

export const OTHER_APPLICATION = { name: 'Mail', bundleId: 'com.apple.mail', path: 'C:\\Programs\\Mail.exe' };

export const surroundings: Surroundings = { field: 'plain', microphone: 'granted', accessibility: 'granted' };

export function linkHelper(hear: (message: ToHelper) => void): (message: FromHelper) => void {
  return linkToComputer<ToHelper, FromHelper>('helper', (message) => {
    if (message.type === 'crash') process.exit(1);
    if (message.type === 'surroundings') Object.assign(surroundings, message);
    hear(message);
  }).tell;
}

export function write(message: object): void {
  process.stdout.write(`${JSON.stringify(message)}\n`);
}

/** The program ends with its input, or when nobody reads its output any more. */
export function readCommands<Command>(obey: (command: Command) => void): void {
  process.stdout.on('error', () => process.exit());
  createInterface(process.stdin)
    .on('line', (line) => obey(JSON.parse(line)))
    .on('close', () => process.exit());
}
