/*
 * Draws the kit's buttons, fields, choices, marks and small signs in their variants, side by side.
 * Where a control needs a value, the specimen holds it in local state, often shared by several
 * controls so that they can be seen to follow one another. Other handlers do nothing.
 */
import { useState } from 'react';
import { Button } from '../kit/controls/button.tsx';
import { Checkbox } from '../kit/controls/checkbox.tsx';
import { ChoiceCard } from '../kit/controls/choice-card.tsx';
import { FilterChips } from '../kit/controls/filter-chips.tsx';
import { IconButton } from '../kit/controls/icon-button.tsx';
import { Kbd } from '../kit/controls/kbd.tsx';
import { SearchField } from '../kit/controls/search-field.tsx';
import { SegmentedControl } from '../kit/controls/segmented-control.tsx';
import { TextField } from '../kit/controls/text-field.tsx';
import { Toggle } from '../kit/controls/toggle.tsx';
import { AskNorivaButton } from '../kit/detail-head/ask-noriva-button.tsx';
import { type AskItem, AskPaneContext } from '../kit/detail-head/ask-pane.ts';
import { DetailActions } from '../kit/detail-head/detail-actions.tsx';
import { ShareButton } from '../kit/detail-head/share-button.tsx';
import { Dot, WorkingDot } from '../kit/feedback/dot.tsx';
import { InlineError } from '../kit/feedback/inline-error.tsx';
import { NeedsYouCount } from '../kit/feedback/needs-you-count.tsx';
import { Spinner } from '../kit/feedback/spinner.tsx';
import { shortcutLabel } from '../kit/formats/shortcut-label.ts';
import { AgentMark, type MarkedProvider } from '../kit/marks/agent-mark.tsx';
import { Avatar } from '../kit/marks/avatar.tsx';
import { LiveRing } from '../kit/marks/live-ring.tsx';
import { t } from '../kit/translator.ts';
import { UsageBar } from '../kit/usage/usage-bar.tsx';
import { UsageLine } from '../kit/usage/usage-line.tsx';
import styles from './controls.module.css';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

/**
 * For handlers that a control is given but whose call has no effect here.
 */
const nothing = () => {};
const KINDS = ['primary', 'danger', 'secondary', 'quiet', 'link'] as const;
const PROVIDERS: MarkedProvider[] = ['noriva', 'claude', 'codex', 'tovra', 'acp:antigravity', 'acp:gemini'];
/**
 * Undefined stands for a mark whose size is left out, which shows the default between 'md' and
 * 'lg'.
 */
const MARK_SIZES = ['xs', 'sm', 'md', undefined, 'lg'] as const;

function Buttons() {
  // One row for each kind, with the normal, the disabled and the small button, which makes 15 in
  // five rows.
  return KINDS.map((kind) => (
    <div key={kind} className={styles.row}>
      <Button kind={kind}>{t('common.save')}</Button>
      <Button kind={kind} disabled>
        {t('common.save')}
      </Button>
      <Button kind={kind} size="small">
        {t('common.try-again')}
      </Button>
    </div>
  ));
}

function IconButtons() {
  // Drives the expanded look of the first button; no menu comes with it.
  const [open, setOpen] = useState(false);
  return (
    <>
      <IconButton icon="menuDots" label={t('agent.more')} expanded={open} onClick={() => setOpen(!open)} />
      <IconButton icon="close" label={t('common.close')} onClick={nothing} />
      <IconButton icon="close" label={t('common.close')} disabled onClick={nothing} />
      <IconButton icon="close" label={t('common.close')} small onClick={nothing} />
      <ShareButton onClick={nothing} />
      <ShareButton disabledReason={words.sentence} onClick={nothing} />
    </>
  );
}

/** Asked about, the item's button is linked to the pane beside the screen. */
function Asking() {
  // A new object at each render, so the one kept in about matches it by kind and id but not by
  // identity.
  const item: AskItem = { kind: 'session', id: 'harbour', title: words.title };
  // Pressing the first button sets the item and pressing it again clears it; the context passes
  // the current one down to the buttons.
  const [about, setAbout] = useState<AskItem>();
  return (
    <AskPaneContext value={{ about, shown: nothing }}>
      <AskNorivaButton item={item} onAsk={() => setAbout(about ? undefined : item)} />
      <AskNorivaButton onAsk={nothing} />
      <AskNorivaButton disabledReason={words.sentence} onAsk={nothing} />
    </AskPaneContext>
  );
}

/**
 * Fills the four places of the bar at once, so that their order and spacing can be seen together.
 */
function Toolbar() {
  return (
    <DetailActions
      specific={<IconButton icon="trash" label={t('common.delete')} onClick={nothing} />}
      ask={<AskNorivaButton onAsk={nothing} />}
      share={<ShareButton onClick={nothing} />}
      more={<IconButton icon="menuDots" label={t('agent.more')} onClick={nothing} />}
    />
  );
}

const VIEWS = ['sessions', 'todos', 'files'] as const;
/**
 * Derived from the array, so a value added there joins the type and the options too. It also needs
 * a text under 'settings.pane.', which is where its label is looked up.
 */
type View = (typeof VIEWS)[number];

function Segments() {
  // The four controls below share this value, so a choice in one moves the others.
  const [view, setView] = useState<View>('todos');
  const options = VIEWS.map((value) => ({ value, label: t(`settings.pane.${value}`) }));
  // Gives counts of 0, 12 and 24, so a zero is drawn as well as two digits.
  const counted = options.map((option, place) => ({ ...option, count: place * 12 }));
  // The labels become identical here, and the options are told apart by value alone.
  const long = options.map((option) => ({ ...option, label: words.longTitle }));
  return (
    <>
      <SegmentedControl label={words.title} fitted options={options} value={view} onChange={setView} />
      <SegmentedControl label={words.title} radio fitted options={counted} value={view} onChange={setView} />
      <div className={styles.pane}>
        <SegmentedControl label={words.title} options={options} value={view} onChange={setView} />
        <SegmentedControl label={words.title} options={long} value={view} onChange={setView} />
      </div>
    </>
  );
}

function Chips() {
  // Separate from the segments' state, so the two specimens don't move each other.
  const [view, setView] = useState<View>('sessions');
  const options = VIEWS.map((value) => ({ value, label: t(`settings.pane.${value}`) }));
  return <FilterChips label={words.title} options={options} value={view} onChange={setView} />;
}

function Toggles() {
  // The first two toggles are opposites. While this is true the second is off; switching it on
  // reports true, which is stored as false and turns the first off.
  const [on, setOn] = useState(true);
  return (
    <>
      <Toggle label={words.title} checked={on} onChange={setOn} />
      <Toggle label={words.title} checked={!on} onChange={(checked) => setOn(!checked)} />
      <Toggle label={words.title} checked disabled onChange={nothing} />
      <Toggle label={words.title} checked={false} disabled onChange={nothing} />
    </>
  );
}

function Fields() {
  // Follows what is typed in the first search field. The second is handed the same long text at
  // each render, since its change handler stores nothing.
  const [text, setText] = useState('');
  return (
    <div className={styles.pane}>
      <SearchField label={t('sidebar.search')} value={text} onChange={setText} />
      <SearchField label={t('sidebar.search')} value={words.longTitle} onChange={nothing} />
      <TextField label={words.title} />
      <TextField label={words.title} defaultValue={words.longTitle} />
      <TextField label={words.title} disabled />
      <Checkbox>{words.sentence}</Checkbox>
      <InlineError>{words.sentence}</InlineError>
    </div>
  );
}

function AgentMarks() {
  // One row per size with the six providers in it, 30 marks in all. The undefined size is given an
  // empty key, which stays distinct as long as no other size lacks a name.
  return MARK_SIZES.map((size) => (
    <div key={size ?? ''} className={styles.row}>
      {PROVIDERS.map((provider) => (
        <AgentMark key={provider} provider={provider} size={size} />
      ))}
    </div>
  ));
}

/**
 * Counts of one and three digits show how the badge widens, and the failed and in-row forms stand
 * beside them. The shortcut is labelled with both values of the flag, and an avatar is drawn
 * without a name as well as with one.
 */
function Signs() {
  return (
    <>
      <Dot />
      <Dot tone="success" />
      <Dot tone="warning" />
      <Dot tone="danger" />
      <Dot tone="accent" />
      <Dot tone="need" />
      <WorkingDot />
      <LiveRing />
      <LiveRing still />
      <Spinner />
      <NeedsYouCount count={3} />
      <NeedsYouCount count={128} />
      <NeedsYouCount count={1} failed />
      <NeedsYouCount count={3} place="row" />
      <NeedsYouCount count={1} failed place="row" />
      <Kbd>{shortcutLabel('⇧⌘N', false)}</Kbd>
      <Kbd>{shortcutLabel('⇧⌘N', true)}</Kbd>
      <Avatar name={words.person} />
      <Avatar name="" />
    </>
  );
}

function Cards() {
  // The choice is remembered by title, which is also the key, so the two titles must differ; with
  // equal ones both cards would be checked.
  const [chosen, setChosen] = useState(words.title);
  return (
    <div className={styles.pane} role="radiogroup" aria-label={words.person}>
      {[words.title, words.longTitle].map((title) => (
        <ChoiceCard
          key={title}
          name="cards"
          title={title}
          checked={title === chosen}
          onChoose={() => setChosen(title)}
        >
          {words.sentence}
        </ChoiceCard>
      ))}
    </div>
  );
}

function Used() {
  // Takes both ends of the scale and two values between. With 60 as the limit, 0 and 34 aren't
  // ahead of the pace, while 93 and 100 are.
  return [0, 34, 93, 100].map((percent) => (
    <div key={percent} className={styles.pane}>
      <UsageBar percent={percent} />
      <UsageLine title={words.title} percent={percent} pace={{ elapsed: 60, ahead: percent > 60 }} />
    </div>
  ));
}

/**
 * The keys are the names shown for the specimens. Shorthand entries such as Buttons take the
 * function's name, so renaming the function renames the specimen too.
 */
export const specimens: Specimens = {
  Buttons,
  'Icon buttons': IconButtons,
  'Asking Noriva': Asking,
  "A detail's actions": Toolbar,
  'Segmented control': Segments,
  'Filter chips': Chips,
  Toggles,
  'Cards to choose from': Cards,
  'How much is used': Used,
  Fields,
  'Agent marks': AgentMarks,
  'Small signs': Signs,
};
