/**
 * Dictation's half of the helper on Windows. It answers the same commands with the same messages as the macOS helper,
 * from the input program and the capture page, so that nothing above it knows which system it is on.
 */
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { Now, Schedule } from '../../base/schedule.ts';
import type { HelperCommand } from '../../meetings/helper/helper-protocol.ts';
import { exeId } from '../../meetings/windows/calls/call-apps.ts';
import type { PermissionState } from '../dictation-permissions.ts';
import type { DictationCommand, KeyAction, PasteFailure } from '../helper-events.ts';
import type { KeySpec } from '../trigger-key.ts';
import { createDictationCapture, type DictationSource } from './dictation-capture.ts';
import type { DictationMessage } from './dictation-messages.ts';
import { createKeyDecider } from './key-decider.ts';
import type { WindowsInput } from './windows-input.ts';

export const DICTATION_COMMANDS = [
  'dictationKeys',
  'dictationActive',
  'dictationStart',
  'dictationStop',
  'focusQuery',
  'paste',
  'copy',
  'barPress',
  'hostChosen',
  'returnFocus',
  'permissions',
  'requestPermission',
] as const;

const KEPT_FOCUS = 32;
/** From the command's arrival, waiting included: a text that comes later would land where nobody expects it. */
export const PASTE_BUDGET_MS = 2000;

export interface WindowsDictation {
  /** Whether the command was dictation's. */
  handle: (command: HelperCommand) => boolean;
  close: () => void;
}

export interface WindowsDictationDeps {
  input: WindowsInput;
  audio: DictationSource;
  emit: (message: DictationMessage) => void;
  microphone: () => PermissionState;
  openExternal: (url: string) => void;
  copy: (text: string) => void;
  /** Measures durations only. */
  now: Now;
  schedule: Schedule;
}

type Command<Type> = Extract<DictationCommand, { type: Type }>;
type Pasted = { ok: boolean; reason?: PasteFailure; restored: boolean };

export function createWindowsDictation(deps: WindowsDictationDeps): WindowsDictation {
  const { input, audio, emit, microphone, now, schedule } = deps;
  const keys = createKeyDecider();
  const capture = createDictationCapture({ source: audio, emit, now, schedule });
  const inTurn = oneAtATime();
  /** The element that each of the last focus queries found. */
  const targets = new Map<string, string | undefined>();
  let lastInputAt = 0;

  input.onInput((event) => {
    lastInputAt = event.t;
    tell(keys.process(event));
  });
  input.onLost(() => tell(keys.lostEvents()));

  function tell(actions: KeyAction[]): void {
    for (const action of actions) emit({ type: 'dictationKey', action, t: lastInputAt });
  }

  function act(command: Command<(typeof DICTATION_COMMANDS)[number]>): unknown {
    switch (command.type) {
      case 'dictationKeys':
        return command.enabled ? watchKeys(command.toggle, command.hold) : watchKeys(null, null);
      case 'dictationActive':
        return keys.setActive(command.active);
      case 'dictationStart':
        return capture.start(command.id, command.deviceUID);
      case 'dictationStop':
        return capture.stop(command.id);
      case 'focusQuery':
        return readFocus(command.requestId);
      case 'paste':
        return queuePaste(command);
      case 'copy':
        return deps.copy(command.text);
      case 'permissions':
        return tellPermissions();
      case 'requestPermission':
        if (command.which === 'microphone' && microphone() !== 'granted') {
          deps.openExternal('ms-settings:privacy-microphone');
        }
        return tellPermissions();
    }
  }

  function watchKeys(toggle: KeySpec | null, hold: KeySpec | null): void {
    const has = (key: string) =>
      [toggle, hold].some((spec) => spec?.kind === 'modifier' && spec.which === key);
    // A hold that is under way would wait for a release that nobody hears any more.
    tell(keys.lostEvents());
    keys.configure(toggle, hold);
    input.setKeys(Boolean(toggle ?? hold), (has('leftOption') ? 1 : 0) + (has('rightOption') ? 2 : 0));
  }

  async function readFocus(requestId: string): Promise<void> {
    const { app, element, editable, secure } = await input.focus();
    targets.set(requestId, element);
    for (const oldest of [...targets.keys()].slice(0, -KEPT_FOCUS)) targets.delete(oldest);
    const named = app ? { bundleId: exeId(app.path), name: app.name } : null;
    emit({ type: 'focus', requestId, app: named, editable, secure, secureInput: false });
  }

  async function queuePaste(command: Command<'paste'>): Promise<void> {
    const deadline = now() + PASTE_BUDGET_MS;
    const pasted = await inTurn(() => paste(command, deadline));
    emit({ type: 'pasteResult', requestId: command.requestId, ...pasted });
  }

  async function paste({ text, target }: Command<'paste'>, deadline: number): Promise<Pasted> {
    if (now() >= deadline) return refused('failed');
    const { app, element, secure } = await input.focus();
    if (secure) return refused('secure');
    if (!app || element === undefined) return refused('failed');
    if (target !== undefined && targets.get(target) !== element) return refused('focus_changed');
    const left = deadline - now();
    return left > 0 ? input.paste(element, text, left) : refused('failed');
  }

  function tellPermissions(): void {
    emit({
      type: 'permissions',
      microphone: microphone(),
      accessibility: 'granted',
      inputMonitoring: 'granted',
    });
  }

  return {
    handle(command) {
      if (!isForDictation(command)) return false;
      act(command);
      return true;
    },
    close() {
      capture.close();
      input.close();
    },
  };
}

function isForDictation(command: HelperCommand): command is Command<(typeof DICTATION_COMMANDS)[number]> {
  return DICTATION_COMMANDS.some((type) => type === command.type);
}

function refused(reason: PasteFailure): Pasted {
  return { ok: false, reason, restored: false };
}
