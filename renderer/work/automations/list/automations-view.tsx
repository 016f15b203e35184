/*
 * Puts the automations page together: the list, the inspector of the automation shown beside it, a
 * line for outcomes and the sheet for adding. The tasks come from useAutomations alone, and both
 * useInspecting and useAdding work on what it returns. Rows, selection order and the shown task
 * are derived from those tasks on each render, so a change in the store reaches all three at once.
 */
import { use, useMemo, useRef, useState } from 'react';
import { ListPage } from '../../../kit/columns/list-page.tsx';
import { Toolbar } from '../../../kit/columns/toolbar.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { ErrorNotice } from '../../../kit/feedback/error-notice.tsx';
import { SectionStart } from '../../../kit/feedback/section-start.tsx';
import { Skeleton } from '../../../kit/feedback/skeleton.tsx';
import { ListTitle } from '../../../kit/lists/list-title.tsx';
import { ListHiddenContext, useListSelection } from '../../../kit/lists/use-list-selection.ts';
import { usePageTitle } from '../../../kit/page/page-title.tsx';
import { t } from '../../../kit/translator.ts';
import { AutomationSheet } from '../adding/automation-sheet.tsx';
import { useAdding } from '../adding/use-adding.ts';
import { isEnded, isMade, pageOrder } from '../automation-records.ts';
import { AutomationInspector, type OpenRunChat } from '../inspector/automation-inspector.tsx';
import { OutcomeLine } from '../inspector/outcome-line.tsx';
import { useInspecting } from '../inspector/use-inspecting.ts';
import { type Automations, useAutomations } from '../use-automations.ts';
import { AutomationList } from './automation-list.tsx';
import styles from './automations-view.module.css';

interface AutomationsViewProps {
  selectedId?: string;
  onSelect: (id: string) => void;
  onOpenChat: OpenRunChat;
}

const TITLE = t('automations.title');

export function AutomationsView({ selectedId, onSelect, onOpenChat }: AutomationsViewProps) {
  const automations = useAutomations();
  const { started, propsFor } = useInspecting(automations);
  // The automation that adding hands back becomes the selected one.
  const adding = useAdding(automations, ({ id }) => onSelect(id));
  const [showsEnded, setShowsEnded] = useState(false);
  const listRef = useRef<HTMLDivElement>(null);
  const listHidden = use(ListHiddenContext);

  const { shown: all } = automations;
  // Before the tasks are loaded this is an empty list, so nothing is shown and no inspector is
  // drawn.
  const open = useMemo(() => pageOrder(all ?? []), [all]);
  const ended = all?.filter(isEnded) ?? [];
  const rows = showsEnded ? [...open, ...ended] : open;
  // Only tasks that pass isMade are in the order, which matches the buttons that aren't disabled:
  // of the rows A, B and C with B not made, the order is A, C. The selection is off while the
  // adding sheet is up.
  const selection = useListSelection({
    order: rows.filter(isMade).map(({ id }) => id),
    selectedId,
    onSelect,
    listRef,
    multi: false,
    disabled: adding.sheet !== undefined,
  });
  // Looked up among all tasks and not just the rows, so an ended one can be shown with the fold
  // closed. If none matches, the first open one takes its place; with no open ones either, nothing
  // is shown.
  const shown = all?.find(({ id }) => id === selection.focusId) ?? open[0];
  usePageTitle(shown?.title ?? TITLE);

  // Stands above the list, and in the detail side when the list is hidden and there is no
  // inspector, so that the button for a new automation stays in reach.
  const head = (
    <Toolbar
      actions={
        <IconButton icon="plus" label={t('automations.new')} opens="dialog" small onClick={adding.open} />
      }
    >
      <ListTitle title={TITLE} />
    </Toolbar>
  );
  // Without tasks this is the loading or failure state, which also moves to the detail side while
  // the list is hidden.
  const list = all ? (
    <AutomationList
      listRef={listRef}
      rows={rows}
      shownId={shown?.id}
      selection={selection}
      ended={{
        count: ended.length,
        isOpen: showsEnded,
        onToggle: () => setShowsEnded(!showsEnded),
        onClear: automations.clearEnded,
      }}
    />
  ) : (
    <MissingList tasks={automations.tasks} />
  );

  // The inspector is keyed by the task's id, so switching to another automation starts it afresh
  // and an open delete sheet doesn't carry over. The invitation to add a first one needs a loaded
  // and empty list; having nothing but ended automations doesn't bring it up. The outcome line
  // leaves the problem out while the adding sheet has a reason.
  return (
    <section className={styles.view} aria-label={TITLE}>
      <ListPage
        resizeLabel={t('automations.resize-list')}
        list={
          <>
            {head}
            {list}
          </>
        }
      >
        {shown && isMade(shown) ? (
          <AutomationInspector
            key={shown.id}
            {...propsFor(shown)}
            onDelete={automations.remove}
            onOpenChat={onOpenChat}
          />
        ) : (
          <>
            {listHidden ? head : <Toolbar>{null}</Toolbar>}
            {listHidden && !all && list}
            {all?.length === 0 && <FirstAutomation onAdd={adding.open} />}
          </>
        )}
      </ListPage>
      <OutcomeLine started={started} problem={adding.sheet?.begun.reason ? undefined : automations.problem} />
      {adding.sheet && <AutomationSheet {...adding.sheet} />}
    </section>
  );
}

function MissingList({ tasks }: Pick<Automations, 'tasks'>) {
  // Drawn only while there are no tasks, so any status but loading is taken as a failure and
  // offers a retry.
  if (tasks.status === 'loading') return <Skeleton kind="list" label={t('common.loading')} />;
  return <ErrorNotice message={t('automations.load-failed')} onRetry={tasks.reload} />;
}

function FirstAutomation({ onAdd }: { onAdd: () => void }) {
  return (
    <SectionStart icon="scheduled" next={<Button onClick={onAdd}>{t('automations.add')}</Button>}>
      {t('automations.empty')}
    </SectionStart>
  );
}
