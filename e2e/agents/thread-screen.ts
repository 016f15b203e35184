import type { Page } from 'playwright-core';

/** What a person sees of the thread that a window shows, and does in it. */
export function threadScreen(window: Page) {
  const main = window.getByRole('main');
  const field = main.locator('[role="textbox"][aria-multiline]');
  return {
    main,
    field,
    button: (name: string | RegExp) => main.getByRole('button', { name, exact: true }),
    shows: (words: string | RegExp) => main.getByText(words).last().waitFor(),
    async open(title: string) {
      await window.getByRole('navigation').getByText(title, { exact: true }).first().click();
      await main.getByRole('heading', { name: title }).waitFor();
    },
    /** Answers once the composer has let go of the words. */
    async write(words: string) {
      await field.fill(words);
      await field.press('Enter');
      await field.getByText(words).waitFor({ state: 'detached' });
    },
  };
}
