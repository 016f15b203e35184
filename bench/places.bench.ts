/** The places of an account that is years old. */
import type { Page } from 'playwright-core';
import { large } from '../standins/services/accounts/large.ts';
import { click, has, openingBenchmarks, type Place, press } from './openings.ts';
import { until } from './page-work.ts';

const PLACES: Record<string, Place> = {
  Files: { open: click('nav button', 'Files'), isDrawn: has('[aria-label="Files"] [role="option"]') },
  Sessions: {
    open: click('nav button', 'Sessions'),
    isDrawn: has('[aria-label="Sessions"] [role="option"]'),
  },
  'To Do': { open: click('nav button', 'To Do'), isDrawn: has('[aria-label="To-dos"] [role="row"]') },
  'the account menu': { open: click('nav button', 'Mika Aoyama'), isDrawn: has('[role="menuitem"]') },
  'the settings': {
    open: click('[role="menuitem"]', 'Settings'),
    isDrawn: has('[aria-label="Settings pages"]'),
  },
  'what lay under the settings': {
    open: press('Escape'),
    isDrawn: `!${has('[aria-label="Settings pages"]')}`,
  },
  'the search': { open: press('Meta+k'), isDrawn: has('[role="combobox"]') },
  'what lay under the search': { open: press('Escape'), isDrawn: `!${has('[role="combobox"]')}` },
  'a new tab': { open: press('Meta+t'), isDrawn: isAtTab(1) },
  'the tab before': { open: press('Control+Tab'), isDrawn: isAtTab(0) },
  'that tab, as the one beside it closes': {
    before: async (window: Page) => {
      await press('Control+Tab')(window);
      await until(window, isAtTab(1));
    },
    open: press('Meta+w'),
    isDrawn: `!${has('[data-tab-row="Tabs"]')}`,
  },
};

function isAtTab(place: number): string {
  return `document.querySelectorAll('[data-tab-row="Tabs"] [role="tab"]')[${place}]?.ariaSelected === 'true'`;
}

export const benchmarks = openingBenchmarks(PLACES, (now) => large(now));
