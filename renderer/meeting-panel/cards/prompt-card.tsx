/*
 * Draws the card that offers to take notes on a call, with its buttons and, in `ask` mode, a menu
 * of lasting choices for the application. What it offers follows from the prompt's mode, while the
 * icon, the clock and whether the menu is open come from the page's stores. Answers go to the core
 * through the bridge, and the card changes when the core sends another state.
 */
import type { PanelPrompt } from '../../../main/live/panel/panel-messages.ts';
import { useStore } from '../../kit/data/store.ts';
import { bridge, t } from '../bridge.ts';
import { Disc } from '../controls/disc.tsx';
import { Menu, MenuItem } from '../controls/menu.tsx';
import { SmallButton } from '../controls/small-button.tsx';
import { page } from '../page.ts';
import { CardWords } from './card-words.tsx';
import styles from './cards.module.css';
import { promptWords } from './prompt-words.ts';

/** A call has begun. */
export function PromptCard({ prompt }: { prompt: PanelPrompt }) {
  const { app, mode, continuesMeetingId } = prompt;
  // The icon store is filled apart from the prompt, so the icon carries its application's name.
  // Until the two names agree the frame stays empty, which keeps another application's picture off
  // this card.
  const icon = useStore(page.appIcon);
  // This lives in the page and not in the component, because the page closes the choices when a
  // prompt for another application arrives.
  const choicesOpen = useStore(page.choicesOpen);
  const start = mode === 'countdown' ? 'meeting-panel.start-now' : 'meeting-panel.start';

  return (
    <>
      <div className={styles.row}>
        <span className={styles.appIcon}>
          {icon?.app === app && <img src={icon.url} alt="" draggable={false} />}
        </span>
        <PromptWords prompt={prompt} />
        <SmallButton kind="primary" text={start} does="accept" />
        {continuesMeetingId && <SmallButton text="meeting-panel.continue-earlier" does="continueEarlier" />}
        <SmallButton text="meeting-panel.not-now" does="decline" />
        {mode === 'ask' && (
          <Disc
            icon="chevronDown"
            size={26}
            label={t('meeting-helper.more-choices')}
            aria-haspopup="menu"
            aria-expanded={choicesOpen}
            onClick={() => page.choicesOpen.set(!choicesOpen)}
          />
        )}
      </div>
      {mode === 'ask' && choicesOpen && (
        <Menu label={t('meeting-helper.more-choices')}>
          <MenuItem label={t('meeting-panel.always-app', { app })} action={() => bridge.act('always')} />
          <MenuItem label={t('meeting-panel.never-app', { app })} action={() => bridge.act('never')} />
        </Menu>
      )}
    </>
  );
}

function PromptWords({ prompt }: { prompt: PanelPrompt }) {
  // The clock is read here, so that a tick redraws the words and leaves the buttons and the menu
  // alone.
  return <CardWords {...promptWords(prompt, t, useStore(page.time))} />;
}
