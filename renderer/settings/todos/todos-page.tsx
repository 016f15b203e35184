/*
 * Lays out the to-do settings: whose follow-ups are collected, who begins the work, and which done
 * window applies. The first two sections read a cached setting and change it through
 * useOptimistic, which supplies the value shown, a problem and mutate. The done window is a
 * preference with a hook of its own, so its section has no read and no failure notice. The
 * sections share no state.
 */
import { useId } from 'react';
import type { InteractionMode, TodoCollectionKey } from '../../../main/library/settings/todo-settings.ts';
import { useApi } from '../../kit/api.tsx';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import { useOptimistic } from '../../kit/data/use-optimistic.ts';
import { useDoneWindow } from '../../kit/page/preferences.ts';
import { useContextLayer } from '../../kit/status/context-layer.ts';
import { useProposalsOn } from '../../kit/status/proposals.ts';
import { DONE_WINDOWS } from '../../kit/todos/done-window.ts';
import { t } from '../../kit/translator.ts';
import { RadioRow, Row, ToggleRow } from '../rows/row.tsx';
import { Note, RadioRows, Rows, Section } from '../rows/section.tsx';
import { SettingFailures } from '../rows/setting-failures.tsx';

export function TodosPage() {
  // Where proposals are on, the choice of mode is left out altogether.
  const proposes = useProposalsOn();
  return (
    <>
      <TodoCollectionSection />
      {!proposes && <TodoModeRows />}
      <DoneWindowSection />
    </>
  );
}

const COLLECTION_ROWS: { key: TodoCollectionKey; label: string }[] = [
  { key: 'enabled', label: t('settings.todos.collection.enabled') },
  { key: 'othersFollowUps', label: t('settings.todos.collection.others') },
];

/** Whose follow-ups become to-dos. */
function TodoCollectionSection() {
  const { todoSettings } = useApi();
  const { phase1: knowsPeople } = useContextLayer();
  const read = useSettingRead(SETTING_READS.todoCollection);
  const { shown, problem, mutate } = useOptimistic(read.data, read.set);
  // The row for other people's follow-ups appears only when phase1 is on; the 'enabled' row is
  // always there.
  const rows = COLLECTION_ROWS.filter(({ key }) => key === 'enabled' || knowsPeople);

  function toggle(key: TodoCollectionKey, on: boolean) {
    // Both switches use the one lane name, since they change parts of the same setting.
    mutate({
      lane: 'todo-collection',
      // Copies the collection and replaces one key. Turning 'enabled' off leaves 'othersFollowUps'
      // as it was.
      change: (collection) => ({ ...collection, [key]: on }),
      send: () => todoSettings.setCollection(key, on),
      // Ignores the first argument and keeps the second as it is, so nothing is merged by hand
      // here.
      settle: (_, stored) => stored,
      failed: t('settings.update-failed'),
    });
  }

  // While there is no value to show, each row has its title but no switch, so nobody can toggle a
  // state that isn't known yet.
  return (
    <Section caption={t('settings.todos.collection.title')}>
      <Rows>
        {rows.map(({ key, label }) =>
          shown ? (
            <ToggleRow key={key} title={label} checked={shown[key]} onChange={(on) => toggle(key, on)} />
          ) : (
            <Row key={key} title={label} />
          ),
        )}
      </Rows>
      <Note>{t('settings.todos.collection.note')}</Note>
      <SettingFailures problem={problem} read={read} />
    </Section>
  );
}

/**
 * The title and detail are spread into RadioRow as they are, so their names must match its props.
 */
const MODES: { value: InteractionMode; title: string; detail: string }[] = [
  {
    value: 'handoff_only',
    title: t('settings.todos.handoff-only.title'),
    detail: t('settings.todos.handoff-only.detail'),
  },
  {
    value: 'proactive',
    title: t('settings.todos.proactive.title'),
    detail: t('settings.todos.proactive.detail'),
  },
];

/** Who begins: where the product AI proposes, that is decided for each to-do. */
function TodoModeRows() {
  const { todoSettings } = useApi();
  const read = useSettingRead(SETTING_READS.todoMode);
  const { shown, problem, mutate } = useOptimistic(read.data, read.set);
  // One generated name ties the rows into a single radio group and keeps it apart from the done
  // window group on the same page.
  const name = useId();

  function choose(mode: InteractionMode) {
    // Picking the mode that is already shown sends nothing. Before the first value arrives, shown
    // is undefined, so no row is checked and any pick goes through.
    if (mode === shown) return;
    mutate({
      // The mode is a single value, so the change replaces it whole, unlike the collection above.
      change: () => mode,
      send: () => todoSettings.setMode(mode),
      settle: (_, stored) => stored,
      failed: t('settings.update-failed'),
    });
  }

  return (
    <Section caption={t('settings.todos.title')}>
      <RadioRows label={t('settings.todos.title')}>
        {MODES.map(({ value, ...text }) => (
          <RadioRow
            key={value}
            {...text}
            name={name}
            checked={value === shown}
            onChoose={() => choose(value)}
          />
        ))}
      </RadioRows>
      <Note>{t('settings.todos.note')}</Note>
      <SettingFailures problem={problem} read={read} />
    </Section>
  );
}

function DoneWindowSection() {
  // The hook hands back the value and its setter as a pair; choosing calls the setter directly,
  // without mutate.
  const [chosen, choose] = useDoneWindow();
  const name = useId();
  const title = t('settings.todos.done-window.title');
  return (
    <Section caption={title}>
      <RadioRows label={title}>
        {DONE_WINDOWS.map(({ value, label }) => (
          <RadioRow
            key={value}
            title={label}
            name={name}
            checked={value === chosen}
            onChoose={() => choose(value)}
          />
        ))}
      </RadioRows>
      <Note>{t('settings.todos.done-window.note')}</Note>
    </Section>
  );
}
