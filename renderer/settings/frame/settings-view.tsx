/**
 * The settings, in place of the whole window: the list of their pages, the chosen page under its title, and one way
 * back out, first of what is open below a page and then of the settings.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { CoreStatus } from '../../../main/agents/daemon/core-status.ts';
import type { RouteSection } from '../../../main/shell/windows/window-tabs.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import type { SettingsSubpage } from '../../kit/guide/settings-links.ts';
import { escapeIsFree } from '../../kit/page/free-keys.ts';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { useHistorySteps } from '../../kit/page/use-history-steps.ts';
import { isWindows } from '../../kit/platform.ts';
import { t } from '../../kit/translator.ts';
import { useSettingsPages } from '../pages/use-settings-pages.ts';
import { SettingsColumn } from '../rows/settings-column.tsx';
import { backTo } from './back-to.ts';
import { PageBody } from './page-body.tsx';
import { PageList } from './page-list.tsx';
import { type SettingsPlace, shownPlace, stepOut, subpageTitle } from './settings-place.ts';
import styles from './settings-view.module.css';

/**
 * SettingsView spreads these whole into PageBody, so a prop can be needed by a page even where the
 * view itself doesn't read it.
 */
export interface SettingsViewProps {
  auth: AuthState;
  core: CoreStatus | undefined;
  agents: AgentsView;
  /**
   * Read on mount only, like the subpage: both just seed the state, and a later change of the prop
   * doesn't move an open view.
   */
  initialPage?: string;
  initialSubpage?: SettingsSubpage;
  /** The user asked for updates: how that went is scrolled into view. */
  showUpdateResult: boolean;
  /** The section that the settings were opened from. */
  from?: RouteSection;
  onSetUpAgents: () => void;
  onOpenSession: (id: string) => void;
  onClose: () => void;
}

export function SettingsView(props: SettingsViewProps) {
  const { initialPage = 'account', initialSubpage, from, onClose } = props;
  // Kept as it was chosen, while what is shown is worked out anew on each render. Opened on
  // 'meetings' before that page is listed, the view shows the account, and moves to the meetings
  // by itself once they are listed.
  const [place, setPlace] = useState<SettingsPlace>({ page: initialPage, subpage: initialSubpage });
  // A copy of the prop, because it has to be turned off after the first scroll. Otherwise, coming
  // back to the general page would scroll to the updates again.
  const [revealUpdates, setRevealUpdates] = useState(props.showUpdateResult);
  const known = useSettingsPages();
  const shown = shownPlace(place, known.pages, known.people.data);
  // Undefined on the page itself. That hides the back button in the header and lets the page's own
  // label be the heading.
  const below = subpageTitle(shown);
  const frame = useRef<HTMLDivElement>(null);
  usePageTitle(t('settings.title'));

  // Shared by the history, the Escape key and the button in the header, so that all three leave in
  // the same order: person, subpage, settings. It goes by what is shown, so a subpage that isn't
  // drawn takes no extra press.
  function stepBack() {
    const out = stepOut(place, shown);
    if (out) setPlace(out);
    else onClose();
  }
  useHistorySteps(true, (step) => {
    if (step === 'back') stepBack();
  });
  useFreeEscape(frame, stepBack);
  // What had the focus is gone with the rest of the window.
  useLayoutEffect(() => {
    // Focus that is already inside, say in a field that took it on mounting, is left alone. The
    // frame can take it only because of its tabIndex of -1.
    if (!frame.current?.contains(document.activeElement)) frame.current?.focus({ preventScroll: true });
  }, []);

  // Choosing from the list sets a place with nothing but the page, which drops an open subpage or
  // person. The column is keyed by the page shown, so another page mounts it afresh, while a step
  // below the same page keeps it.
  return (
    <div
      ref={frame}
      className={styles.frame}
      role="dialog"
      aria-label={t('settings.title')}
      tabIndex={-1}
      data-windows={isWindows || undefined}
    >
      <PageList
        pages={known.pages}
        current={shown.page.id}
        onChoose={(page) => setPlace({ page })}
        backTo={backTo(from)}
        onClose={onClose}
      />
      <main className={styles.page} aria-label={shown.page.label}>
        <header className={styles.head}>
          <div>
            {below !== undefined && (
              <IconButton icon="chevronLeft" label={shown.page.label} onClick={stepBack} />
            )}
            <h2 title={below}>{below ?? shown.page.label}</h2>
          </div>
        </header>
        <SettingsColumn key={shown.page.id} below={shown.person?.id ?? shown.subpage}>
          <PageBody
            {...props}
            known={known}
            place={place}
            shown={shown}
            revealUpdates={revealUpdates}
            onUpdatesVisible={() => setRevealUpdates(false)}
            onGo={setPlace}
          />
        </SettingsColumn>
      </main>
    </div>
  );
}

/**
 * Listens on the window, so the key also arrives when the focus is outside the frame; escapeIsFree
 * then decides whether the press may be used here.
 */
function useFreeEscape(frame: { current: Element | null }, step: () => void) {
  // Runs the step of the latest render. The listener is added once per frame, and a plain closure
  // would go on stepping back from the place of the first render.
  const stepNow = useEffectEvent(step);
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      if (escapeIsFree(event, frame.current)) stepNow();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [frame]);
}
