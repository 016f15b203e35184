import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { useApi } from '../../kit/api.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { ListOptions } from '../../kit/lists/list-options.tsx';
import { ListTitle } from '../../kit/lists/list-title.tsx';
import { TagBar } from '../../kit/tags/tag-bar.tsx';
import { hasTag } from '../../kit/tags/tags.ts';
import { t } from '../../kit/translator.ts';
import { NotificationsBell } from '../../notifications/notifications-bell.tsx';
import styles from './session-list.module.css';
import type { SessionList } from './use-session-list.ts';

interface ListHeadProps {
  list: SessionList;
  /** Rows are being picked. */
  selecting: boolean;
  onStartSelecting: () => void;
  onStopSelecting: () => void;
  onOpenSettings?: (page: string) => void;
  /** A session with a speaker who has no name yet. */
  onOpenNaming: (sessionId: string, speaker: number) => void;
}

export function ListHead(props: ListHeadProps) {
  const { list, selecting, onStartSelecting, onStopSelecting, onOpenSettings, onOpenNaming } = props;
  const { all, hidesNoSpeech, hideNoSpeech } = list;
  const options: MenuEntry[] = [
    { separator: true },
    { id: 'no-speech', label: t('sessions.hide-no-speech'), checked: hidesNoSpeech },
    ...(onOpenSettings
      ? [{ separator: true } as const, { id: 'settings', label: t('sessions.settings') }]
      : []),
  ];
  function choose(id: string) {
    if (id === 'no-speech') hideNoSpeech(!hidesNoSpeech);
    else onOpenSettings?.('sessions');
  }
  return (
    <>
      <Toolbar
        actions={
          <>
            <NotificationsBell onOpen={onOpenNaming} />
            {all.length > 0 && (
              <ListOptions
                selecting={selecting}
                onStart={onStartSelecting}
                onDone={onStopSelecting}
                extra={options}
                onChoose={choose}
              />
            )}
          </>
        }
      >
        <ListTitle title={t('sessions.title')} />
      </Toolbar>
      {list.tags.length > 0 && (
        <div className={styles.tags}>
          <SessionTags list={list} disabled={selecting} />
        </div>
      )}
    </>
  );
}

function SessionTags({ list, disabled }: { list: SessionList; disabled: boolean }) {
  const { library } = useApi();
  const { all, tags, tag, setTag } = list;
  return (
    <TagBar
      label={t('sessions.filter')}
      scope={{ label: t('sessions.all') }}
      tags={tags}
      tag={tag}
      onTag={setTag}
      deleteTag={{
        message: (name) =>
          t('list.delete-tag-sessions', { count: all.filter((session) => hasTag(session, name)).length }),
        onDelete: (name) => library.deleteTag('session', name),
      }}
      disabled={disabled}
    />
  );
}
