/*
 * Collects a name, a command and its arguments in a form and hands them to the core. The fields
 * keep the raw text; trimmed copies decide whether adding is possible and are what gets sent, and
 * the arguments are split only on submit. On success the parent gets the change first and then the
 * sheet closes. On failure the sheet stays with the typed text and the reason.
 */
import { type ChangeEvent, type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import type { AcpChange } from '../../../../main/agents/acp/acp-agent.ts';
import { providerName } from '../../../../main/conversation/threads/agent-providers.ts';
import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { TextField } from '../../../kit/controls/text-field.tsx';
import { failureText } from '../../../kit/data/failure-text.ts';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { onThis } from '../../../kit/formats/device-wording.ts';
import { FormSheet } from '../../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../../kit/layers/sheet.tsx';
import { t } from '../../../kit/translator.ts';
import { acpProvider, NAME, parseArgs } from './acp-words.ts';
import styles from './add-agent-sheet.module.css';

/**
 * Wider than NAME, which matches 32 characters at most: a name of 40 can be typed and sent, but
 * gets no preview of how it will be shown.
 */
const MAX_NAME_LENGTH = 64;
const MAX_COMMAND_LENGTH = 1024;

interface AddAgentSheetProps {
  onClose: () => void;
  /**
   * Called on success even if the sheet was closed meanwhile, because the agent has been added all
   * the same.
   */
  onAdded: (change: AcpChange) => void;
}

/** Asks for an agent's name and the command that starts it. Whether both will do, the core decides. */
export function AddAgentSheet({ onClose, onAdded }: AddAgentSheetProps) {
  const { agents } = useApi();
  const [typed, setTyped] = useState({ name: '', command: '', args: '' });
  const [problem, setProblem] = useState<string>();
  const [busy, setBusy] = useState(false);
  // Serves two ends: it takes the focus on opening, and it tells after the call whether the sheet
  // is still there, since React empties it on unmount.
  const first = useRef<HTMLInputElement>(null);
  useEffect(() => first.current?.focus(), []);

  // The field itself isn't trimmed, or a blank could not be typed before the next word. Blanks
  // alone give an empty name and keep the button disabled.
  const name = typed.name.trim();
  const command = typed.command.trim();
  const canAdd = name !== '' && command !== '' && !busy;

  // The props that tie one field to its entry in typed; key must be one of its three names.
  const fieldOf = (key: keyof typeof typed) => ({
    value: typed[key],
    // The value is taken out of the event at once: the updater below may run later, when
    // currentTarget is already null.
    onChange: ({ currentTarget: { value } }: ChangeEvent<HTMLInputElement>) => {
      setProblem(undefined);
      setTyped((before) => ({ ...before, [key]: value }));
    },
  });

  async function submit(event: FormEvent) {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    // Checked here as well as on the button, so that no submit gets through with a blank name or
    // while an add is under way.
    if (!canAdd) return;
    setBusy(true);
    try {
      // The arguments --dir "my files" -v are sent as three: --dir, my files and -v.
      onAdded(await agents.addAcp({ name, command, args: parseArgs(typed.args) }));
      // It may be gone by now, and another one open in its place.
      if (first.current) onClose();
    } catch (error) {
      setProblem(failureText(error, t('agents.acp.sheet.failed')));
      // Released only after a failure, for another try. After a success it stays busy, so the same
      // agent can't be sent twice while the sheet goes away.
      setBusy(false);
    }
  }

  return (
    <FormSheet
      title={t('agents.acp.sheet.title')}
      subtitle={onThis(t('agents.acp.sheet.intro'))}
      close={onClose}
    >
      <form className={styles.form} onSubmit={submit}>
        <Field
          name={t('agents.acp.sheet.name')}
          hint={NAME.test(name) && t('agents.acp.sheet.shown-as', { name: providerName(acpProvider(name)) })}
        >
          <TextField
            ref={first}
            label={t('agents.acp.sheet.name')}
            placeholder="gemini"
            maxLength={MAX_NAME_LENGTH}
            {...fieldOf('name')}
          />
        </Field>
        <Field name={t('agents.acp.sheet.command')}>
          <TextField
            label={t('agents.acp.sheet.command')}
            placeholder="gemini"
            maxLength={MAX_COMMAND_LENGTH}
            {...fieldOf('command')}
          />
        </Field>
        <Field name={t('agents.acp.sheet.args')} hint={t('agents.acp.sheet.args-hint')}>
          <TextField
            label={t('agents.acp.sheet.args')}
            placeholder="--experimental-acp"
            {...fieldOf('args')}
          />
        </Field>
        {problem && <InlineError>{problem}</InlineError>}
        <SheetButtons>
          <Button onClick={onClose}>{t('agents.acp.sheet.cancel')}</Button>
          <Button kind="primary" type="submit" disabled={!canAdd}>
            {t(busy ? 'agents.acp.sheet.adding' : 'agents.acp.sheet.add')}
          </Button>
        </SheetButtons>
      </form>
    </FormSheet>
  );
}

/**
 * The visible name is hidden from screen readers because the text field inside carries the same
 * label and it would be read twice. The hint may be false, so a caller can pass a condition
 * directly.
 */
function Field({ name, hint, children }: { name: string; hint?: string | false; children: ReactNode }) {
  return (
    <div className={styles.field}>
      <span aria-hidden="true">{name}</span>
      {children}
      {hint && <small>{hint}</small>}
    </div>
  );
}
