/*
 * Draws the start screen of a section that lists its items: a list column with the title and an
 * optional head, and beside it an icon with a short text. Both come from one table by the
 * section's name, while the title comes from the names the window tabs use. When the list is
 * hidden the title moves to the other toolbar, so the page keeps its name.
 */
import { type ReactNode, use } from 'react';
import { ListPage } from '../../kit/columns/list-page.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import { ListTitle } from '../../kit/lists/list-title.tsx';
import { ListHiddenContext } from '../../kit/lists/use-list-selection.ts';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { t } from '../../kit/translator.ts';
import type { Section } from '../navigation/shell-view.ts';
import { SECTION_NAMES } from '../navigation/window-tabs.ts';

/**
 * The sections left out have no entry in the table below. One that is added to Section and not
 * left out here must get an entry, or the Record no longer type-checks.
 */
export type ListSectionName = Exclude<Section, 'noriva' | 'automations' | 'ring' | 'settings'>;

/**
 * The texts are looked up once, when the module is loaded, and not at each render.
 */
const STARTS: Record<ListSectionName, { icon: PictureName; text: string; resizeLabel: string }> = {
  sessions: {
    icon: 'sessions',
    text: t('sessions.empty.body'),
    resizeLabel: t('sessions.resize-list'),
  },
  todos: { icon: 'todos', text: t('todos.empty-body'), resizeLabel: t('todos.resize-list') },
  files: { icon: 'files', text: t('first-run.library-title'), resizeLabel: t('todos.resize-list') },
  dictation: { icon: 'mic', text: t('dictation.empty.body'), resizeLabel: t('dictation.resize-list') },
};

/** A section before it lists anything. */
export function ListSection({ section, head }: { section: ListSectionName; head?: ReactNode }) {
  const { icon, text, resizeLabel } = STARTS[section];
  const title = SECTION_NAMES[section];
  usePageTitle(title);
  // The title stands in the list column, so it has to be repeated in the main toolbar when that
  // column is hidden.
  const listHidden = use(ListHiddenContext);
  return (
    <ListPage
      resizeLabel={resizeLabel}
      list={
        <>
          <Toolbar>
            <ListTitle title={title} />
          </Toolbar>
          {head}
        </>
      }
    >
      <Toolbar>{listHidden && <ListTitle title={title} />}</Toolbar>
      <SectionStart icon={icon}>{text}</SectionStart>
    </ListPage>
  );
}
