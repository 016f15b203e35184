import { ListPage } from '../../kit/columns/list-page.tsx';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { t } from '../../kit/translator.ts';
import { ListSheet } from './edits/sheets.tsx';
import { TodoColumn } from './todo-column.tsx';
import { TodoSide } from './todo-side.tsx';
import styles from './todos-view.module.css';
import { useTodosScreen } from './use-todos-screen.ts';
import type { TodosViewProps } from './view-inputs.ts';

/** The section of the to-dos: the list, and beside it the one that is current. */
export function TodosView(props: TodosViewProps) {
  const screen = useTodosScreen(props);
  const { section, commands, edits, current } = screen;
  const title = t('todos.title');
  usePageTitle(current?.title ?? title);
  return (
    <section ref={section} className={styles.view} aria-label={title}>
      <ListPage resizeLabel={t('todos.resize-list')} list={<TodoColumn screen={screen} view={props} />}>
        <TodoSide screen={screen} view={props} />
      </ListPage>
      {commands.sheet && (
        <ListSheet
          sheet={commands.sheet}
          edits={edits}
          onMoveUnder={commands.moveUnder}
          onClose={commands.closeSheet}
        />
      )}
    </section>
  );
}
