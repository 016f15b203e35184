/** The page that stands in for an agent's conversation while it is being made. */
import type { Navigation } from './history.ts';
import { ofViews, purge, toMainChat, withoutSteps } from './removals.ts';
import type { ShellView } from './shell-view.ts';

const waitsFor = (key: string) => (view: ShellView) => view.starting?.key === key;

/** What came of the start takes the place of the page that waited for it. */
export function settleStarting(navigation: Navigation, key: string, settled: ShellView): Navigation {
  const waits = waitsFor(key);
  return purge(
    navigation,
    ofViews((view) => (waits(view) ? settled : view)),
  );
}

/** Takes a start out of the history: nothing leads back to it. The page that is shown may go on waiting. */
export function dropStarting(navigation: Navigation, key: string): Navigation {
  const waits = waitsFor(key);
  return withoutSteps(purge(navigation, toMainChat(waits)), waits);
}

/** Shows that the start failed; without a failure, that it is tried again. */
export function failStarting(navigation: Navigation, key: string, failure?: string): Navigation {
  const dropped = failure === undefined ? navigation : dropStarting(navigation, key);
  const { page } = dropped;
  const { starting } = page.view;
  if (starting?.key !== key || starting.failure === failure) return dropped;
  return { ...dropped, page: { ...page, view: { ...page.view, starting: { ...starting, failure } } } };
}
