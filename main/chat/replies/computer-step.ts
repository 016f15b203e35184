/** The line for what the product AI did, or could not do, on one of the user's computers. */
import { language, t } from '../../../catalogs/app-language.ts';
import {
  filledText,
  listOf,
  numberOf,
  oneOf,
  present,
  type StoredRecord,
  textOf,
} from '../../base/values/stored-values.ts';
import { dotted } from '../../base/values/text.ts';
import type { ReplyStep } from '../../conversation/steps/reply-step.ts';

export type ComputerLine = Pick<ReplyStep, 'title' | 'detail' | 'status' | 'undo'>;

const FILE_ACTIONS = ['read', 'edit', 'create'] as const;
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
        title: t(args.action === 'find' ? 'chat.computer.looking' : 'chat.computer.asked'),
        status: 'done',
      };
    case 'declined': {
      const what = filledText(response.title) ?? callLine(tool, args);
      return {
        title: t('chat.computer.declined', { what: withinSentence(what) }),
        detail: filledText(response.computer),
        status: 'declined',
      };
    }
    case 'computer_offline':
      return { title: t('chat.computer.offline'), detail: nothing(tool, args), status: 'failed' };
    case 'computer_no_answer':
      return {
        title: t('chat.computer.not-answered'),
        detail: t('chat.computer.stopped'),
        status: 'failed',
      };
    default:
      return { title: callLine(tool, args), status: FAILURES.includes(code) ? 'failed' : 'declined' };
  }
}

function done(tool: string, args: StoredRecord, response: StoredRecord): Omit<ComputerLine, 'status'> {
  if (tool === 'computer_files') return doneToFiles(args, response);
  const command = tool === 'computer_shell' ? textOf(args.command)?.trim().split('\n')[0]?.trim() : undefined;
  return { title: t('agent.decided.allowed-once'), detail: joined(filledText(response.title), command) };
}

function doneToFiles(args: StoredRecord, response: StoredRecord): Omit<ComputerLine, 'status'> {
  const path = filledText(response.path) ?? filledText(args.path);
  const folder = filledText(response.folder);
  const named = path ?? t('chat.computer.a-file');
  const name = folder ? t('chat.computer.file-in', { file: named, folder }) : named;
  const allowed = folder && t('chat.computer.allowed-in', { folder });
  const undo = undoOf(response, path);
  switch (args.action) {
    case 'edit':
      return { title: t('chat.computer.done.edit', { name }), detail: allowed, undo };
    case 'create':
      return {
        title: t('chat.computer.done.create', { name }),
        detail: allowed,
        undo: undo && { ...undo, created: true },
      };
    case 'read':
      return { title: t('chat.computer.done.read', { name }), detail: linesRead(response) };
    default: {
      const count = listOf(response.files).length;
      return {
        title: t(folder ? 'chat.computer.found-in' : 'chat.computer.found', { count, folder }),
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
  return from > 1 || to < (numberOf(response.total_lines) ?? to)
    ? t('chat.computer.lines', { from, to })
    : undefined;
}

/** What the call asked for. */
function callLine(tool: string, args: StoredRecord): string {
  const path = filledText(args.path);
  if (tool === 'computer_shell') return t('chat.computer.call.run');
  if (tool === 'computer_apps') {
    const name = filledText(args.app) ?? path ?? t('chat.computer.web-address');
    return t('chat.computer.call.open', { name });
  }
  const action = oneOf(FILE_ACTIONS, args.action);
  if (!action) return t('chat.computer.call.find');
  return t(`chat.computer.call.${action}`, { name: path ?? t('chat.computer.a-file') });
}

function nothing(tool: string, { action }: StoredRecord): string | undefined {
  if (tool === 'computer_shell') return t('chat.computer.nothing.run');
  if (tool === 'computer_apps') return t('chat.computer.nothing.opened');
  if (action === 'edit') return t('chat.computer.nothing.changed');
  return action === 'create' ? t('chat.computer.nothing.created') : undefined;
}

/** An English title begins with a verb. In the other languages it may begin with a name. */
function withinSentence(title: string): string {
  return language === 'en-US' ? title.charAt(0).toLowerCase() + title.slice(1) : title;
}

function joined(...details: (string | undefined)[]): string | undefined {
  return dotted(...details) || undefined;
}
