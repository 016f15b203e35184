/** The line for what the product AI did, or could not do, on one of the user's computers. */
import {
  filledText,
  listOf,
  numberOf,
  present,
  type StoredRecord,
  textOf,
} from '../../base/values/stored-values.ts';
import { dotted } from '../../base/values/text.ts';
import type { ReplyStep } from '../../conversation/steps/reply-step.ts';

export type ComputerLine = Pick<ReplyStep, 'title' | 'detail' | 'status' | 'undo'>;

const COMPUTER_TOOLS = ['computer_files', 'computer_shell', 'computer_apps'];

/** What went wrong. Under any other code somebody, or a rule, said no. */
const FAILURES = [
  'computer_offline',
  'computer_no_answer',
  'computer_unreachable',
  'computer_update_needed',
  'no_computer_paired',
  'failed',
];

export function isComputerTool(name: string | undefined): name is string {
  return name !== undefined && COMPUTER_TOOLS.includes(name);
}

export function computerStep(tool: string, args: StoredRecord, response: StoredRecord): ComputerLine {
  if (response.status === 'error') return present(notDone(tool, args, response));
  const { title, detail, undo } = done(tool, args, response);
  return present<ComputerLine>({
    title,
    detail: joined(detail, filledText(response.computer)),
    status: 'done',
    undo,
  });
}

function notDone(tool: string, args: StoredRecord, response: StoredRecord): ComputerLine {
  const code = textOf(response.code) ?? '';
  switch (code) {
    case 'needs_choice':
      return {
        title: args.action === 'find' ? 'Looking on each computer' : 'Asked which computer',
        status: 'done',
      };
    case 'declined': {
      const asked = filledText(response.title) ?? callLine(tool, args);
      return {
        title: `You said no to: ${asked.charAt(0).toLowerCase()}${asked.slice(1)}`,
        detail: filledText(response.computer),
        status: 'declined',
      };
    }
    case 'computer_offline':
      return { title: 'Your computer is offline', detail: nothing(tool, args), status: 'failed' };
    case 'computer_no_answer':
      return {
        title: 'Not answered',
        detail: 'Your computer stopped while this was waiting',
        status: 'failed',
      };
    default:
      return { title: callLine(tool, args), status: FAILURES.includes(code) ? 'failed' : 'declined' };
  }
}

function done(tool: string, args: StoredRecord, response: StoredRecord): Omit<ComputerLine, 'status'> {
  if (tool === 'computer_files') return doneToFiles(args, response);
  const command = tool === 'computer_shell' ? textOf(args.command)?.trim().split('\n')[0]?.trim() : undefined;
  return { title: 'Allowed once', detail: joined(filledText(response.title), command) };
}

function doneToFiles(args: StoredRecord, response: StoredRecord): Omit<ComputerLine, 'status'> {
  const path = filledText(response.path) ?? filledText(args.path);
  const folder = filledText(response.folder);
  const place = folder ? ` in ${folder}` : '';
  const file = `${path ?? 'a file'}${place}`;
  const allowed = folder && `allowed in ${folder}`;
  const undo = undoOf(response, path);
  switch (args.action) {
    case 'edit':
      return { title: `Edited ${file}`, detail: allowed, undo };
    case 'create':
      return { title: `Created ${file}`, detail: allowed, undo: undo && { ...undo, created: true } };
    case 'read':
      return { title: `Read ${file}`, detail: linesRead(response) };
    default: {
      const found = listOf(response.files).length;
      return {
        title: `Found ${found} ${found === 1 ? 'file' : 'files'}${place}`,
        detail: filledText(args.path),
      };
    }
  }
}

function undoOf(response: StoredRecord, path = ''): ComputerLine['undo'] {
  const deviceId = filledText(response.device_id);
  const checkpointId = filledText(response.checkpoint);
  return deviceId && checkpointId ? { deviceId, checkpointId, path } : undefined;
}

/** Said only of a file that wasn't read whole. */
function linesRead(response: StoredRecord): string | undefined {
  const from = numberOf(response.from_line);
  const to = numberOf(response.to_line);
  if (from === undefined || to === undefined) return undefined;
  return from > 1 || to < (numberOf(response.total_lines) ?? to) ? `lines ${from} to ${to}` : undefined;
}

/** What the call asked for. */
function callLine(tool: string, args: StoredRecord): string {
  const path = filledText(args.path);
  if (tool === 'computer_shell') return 'Run a command';
  if (tool === 'computer_apps') return `Open ${filledText(args.app) ?? path ?? 'a web address'}`;
  if (args.action === 'read') return `Read ${path ?? 'a file'}`;
  if (args.action === 'edit') return `Edit ${path ?? 'a file'}`;
  return args.action === 'create' ? `Create ${path ?? 'a file'}` : 'Find files';
}

function nothing(tool: string, { action }: StoredRecord): string | undefined {
  if (tool === 'computer_shell') return 'nothing was run';
  if (tool === 'computer_apps') return 'nothing was opened';
  if (action === 'edit') return 'nothing was changed';
  return action === 'create' ? 'nothing was created' : undefined;
}

function joined(...details: (string | undefined)[]): string | undefined {
  return dotted(...details) || undefined;
}
