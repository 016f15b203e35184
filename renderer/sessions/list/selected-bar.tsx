import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { BarButton, SelectionBar, TagsButton } from '../../kit/lists/selection-bar.tsx';
import { SendToMenuButton } from '../../kit/lists/send-to-menu-button.tsx';
import { pinItem } from '../../kit/menus/menu-items.ts';
import { t } from '../../kit/translator.ts';
import { sessionTarget } from '../commands/session-facts.ts';
import type { SessionCommands } from '../commands/use-session-commands.tsx';
import type { SessionOpeners } from '../detail/session-openers.ts';

interface SelectedBarProps extends Pick<SessionOpeners, 'onSendTo'> {
  /** In the list's order. */
  ids: readonly string[];
  sessions: readonly LibrarySession[];
  /** The whole list, for its tags. */
  all: readonly LibrarySession[];
  commands: SessionCommands;
  onClear: () => void;
}

/** What can be done with all the selected sessions. */
export function SelectedBar({ ids, sessions, all, commands, onSendTo, onClear }: SelectedBarProps) {
  const pin = pinItem(sessions);
  return (
    <SelectionBar count={ids.length} onClear={onClear}>
      {onSendTo && (
        <SendToMenuButton
          items={() => sessions.map(({ id, title }) => ({ kind: 'session', id, title }))}
          targets={(_, pick) => onSendTo(sessions.map(sessionTarget), pick)}
          onSent={onClear}
        />
      )}
      <BarButton label={pin.label} onClick={() => commands.pin(ids, pin.id === 'pin')} />
      <TagsButton among={all} selected={sessions} onTag={(change) => commands.tag(ids, change)} />
      <BarButton danger label={t('common.delete')} onClick={() => commands.askDelete(ids)} />
    </SelectionBar>
  );
}
