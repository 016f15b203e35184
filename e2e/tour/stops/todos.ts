import type { Stop, Visit } from '../stop.ts';

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

/** By way of another section, so that the list is read anew. */
async function openList({ window, t }: Visit) {
  for (const name of [t('tabs.files'), t('tabs.todos')]) {
    await window.getByRole('navigation').getByRole('button', { name }).first().click();
    await window.getByRole('main').getByRole('heading', { name }).first().waitFor({ state: 'attached' });
  }
  return window.getByRole('grid', { name: t('todos.list') });
}

export const TODOS: Stop[] = [
  {
    name: 'todos-grouped',
    async reach(visit) {
      const { window, t } = visit;
      const list = await openList(visit);
      const fold = list.getByRole('button', { name: t('todos.subtasks.show') });
      await list.getByText('Dentist').waitFor();
      if (await fold.isVisible()) await fold.click();
      await list.getByText('waterproof paper').click();
      return window;
    },
  },
  {
    name: 'todos-selected',
    async reach(visit) {
      const { window, t } = visit;
      const list = await openList(visit);
      await list.getByText('Write the release notes for 2.4').click();
      await list.getByText('Show Priya').click({ modifiers: ['Shift'] });
      await window.getByRole('toolbar', { name: t('list.selection') }).waitFor();
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'todos-new',
    async reach(visit) {
      const { window, t } = visit;
      await openList(visit);
      await window
        .getByRole('main')
        .getByRole('button', { name: t('todos.new') })
        .click();
      await window.keyboard.insertText('Ask the harbour office for the key to the pump house');
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'todos-empty',
    async reach(visit) {
      const { window, services, t } = visit;
      for (const todo of services.accountOf('user_mika').todos) {
        await window
          .evaluate((id) => globalThis.window.noriva.library.deleteTodo(id), todo.id)
          .catch(() => {});
      }
      await openList(visit);
      await window.getByText(t('todos.empty-body')).waitFor();
      return window;
    },
  },
];
