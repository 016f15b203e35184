/*
 * Shows the kit's menus, popovers and sheets with sample words, from short to very long, and
 * exports them as named specimens. Popover holds its own open state and hands a close function to
 * its content, while a sheet is mounted by Opens, which keeps the flag and passes down a function
 * that clears it. Where a sheet yields a value, the component around it keeps that value in React
 * state and prints it in an output element, so the result can be read after the sheet has gone.
 */
import { type ReactNode, useLayoutEffect, useState } from 'react';
import { Button } from '../kit/controls/button.tsx';
import { IconButton } from '../kit/controls/icon-button.tsx';
import { Kbd } from '../kit/controls/kbd.tsx';
import { SearchField } from '../kit/controls/search-field.tsx';
import { Spinner } from '../kit/feedback/spinner.tsx';
import { shortcutLabel } from '../kit/formats/shortcut-label.ts';
import { Icon } from '../kit/icons/icon.tsx';
import { ConfirmSheet } from '../kit/layers/confirm-sheet.tsx';
import { NameSheet, NewTagSheet } from '../kit/layers/name-sheet.tsx';
import { PickSheet } from '../kit/layers/pick-sheet.tsx';
import { Popover, type SetLocked } from '../kit/layers/popover.tsx';
import { t } from '../kit/translator.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './menus-and-sheets.module.css';

/**
 * Stands in where confirming must leave the sheet open: the busy and the failed sheet take it as
 * onConfirm, so the flag in Opens stays set until onCancel clears it.
 */
const nothing = () => {};

/**
 * Pressing an enabled entry does no more than call close. The disabled one has no handler, and the
 * long title sits in a span of its own so that a style can apply to the text without touching the
 * icon.
 */
function Choices({ close }: { close: () => void }) {
  return (
    <>
      <button type="button" role="menuitem" onClick={close}>
        <Icon name="pen" />
        {t('common.edit')}
        <Kbd>{shortcutLabel('⌘E')}</Kbd>
      </button>
      <button type="button" role="menuitem" disabled>
        <Icon name="shareSheet" />
        {t('session-actions.share')}
      </button>
      <button type="button" role="menuitem" onClick={close}>
        <Icon name="sessions" />
        <span className={styles.cut}>{words.longTitle}</span>
      </button>
      <hr />
      <button type="button" role="menuitem" onClick={close}>
        <Icon name="trash" />
        {t('common.delete')}
      </button>
    </>
  );
}

/**
 * Keeps no state: the button's expanded value comes from Popover's open, so the two can't drift
 * apart. Without above, Popover gets undefined and decides by its own default.
 */
function Menu({ above }: { above?: boolean }) {
  return (
    <Popover
      kind="menu"
      above={above}
      label={t('agent.more')}
      trigger={({ open, toggle }) => (
        <IconButton icon="menuDots" label={t('agent.more')} expanded={open} onClick={toggle} />
      )}
    >
      {(close) => <Choices close={close} />}
    </Popover>
  );
}

/**
 * The content function ignores the close it is offered, so children can't shut the panel
 * themselves. Content that has to do so needs Popover directly, as LockedPanel does.
 */
function Panel({ above, children }: { above?: boolean; children: ReactNode }) {
  return (
    <Popover
      above={above}
      label={words.title}
      trigger={({ open, toggle }) => (
        <Button aria-haspopup="dialog" aria-expanded={open} onClick={toggle}>
          {words.title}
        </Button>
      )}
    >
      {() => children}
    </Popover>
  );
}

/** While something is saved, nothing but the end of it closes the panel. */
function LockedPanel() {
  // The second argument of the content function is the lock. It goes on to Saving, which knows
  // when it is needed.
  return (
    <Popover
      label={words.title}
      trigger={({ open, toggle }) => (
        <Button aria-haspopup="dialog" aria-expanded={open} onClick={toggle}>
          {t('common.save')}
        </Button>
      )}
    >
      {(close, setLocked) => <Saving close={close} setLocked={setLocked} />}
    </Popover>
  );
}

/**
 * Save sets the flag and nothing here clears it, so the saving state lasts for as long as this
 * component is mounted.
 */
function Saving({ close, setLocked }: { close: () => void; setLocked: SetLocked }) {
  const [isSaving, setIsSaving] = useState(false);
  // A layout effect runs before the browser paints, so the lock is set by the time the change can
  // be seen. It also runs on mount, with false, and again if setLocked becomes another function.
  useLayoutEffect(() => setLocked(isSaving, t('common.loading')), [isSaving, setLocked]);
  return (
    <div className={styles.panel}>
      <p>{words.sentence}</p>
      <Button onClick={() => setIsSaving(true)}>{t('common.save')}</Button>
      <Button onClick={close}>{t('common.close')}</Button>
    </div>
  );
}

/**
 * SearchField is controlled, so the text has to live here; without the state, typing would change
 * nothing. No list is filtered by it.
 */
function SearchPanel() {
  const [text, setText] = useState('');
  return <SearchField label={t('sidebar.search')} value={text} onChange={setText} />;
}

/** In the corners of a pane that clips: each layer must find its room there. */
function Corners() {
  // Two layers have little content and one has 24 paragraphs, so height is put to the test as well
  // as position. The last menu asks to open above its trigger, the others leave that to Popover.
  return (
    <div className={styles.pane}>
      <Menu />
      <Panel>{words.sentence}</Panel>
      <Panel>
        {Array.from({ length: 24 }, (_, line) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines are all alike
          <p key={line}>{words.sentence}</p>
        ))}
      </Panel>
      <Menu above />
    </div>
  );
}

/**
 * The children are a function, called only while the flag is set. A sheet is therefore mounted
 * anew at each opening and loses its own state at closing; whatever must last belongs in the
 * component around Opens.
 */
function Opens({ what, children }: { what: string; children: (close: () => void) => ReactNode }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button onClick={() => setOpen(true)}>{what}</Button>
      {open && children(() => setOpen(false))}
    </>
  );
}

/**
 * The first four sheets share these texts and differ in the props after the spread. The one called
 * Danger passes no tone, so it shows what ConfirmSheet does by default.
 */
function Confirmations() {
  const texts = {
    title: t('account.sign-out-sheet.title'),
    body: t('account.sign-out-sheet.body'),
    confirm: t('account.sign-out'),
  };
  return (
    <>
      <Opens what="Danger">{(close) => <ConfirmSheet {...texts} onConfirm={close} onCancel={close} />}</Opens>
      <Opens what="Primary">
        {(close) => <ConfirmSheet {...texts} tone="primary" onConfirm={close} onCancel={close} />}
      </Opens>
      <Opens what="Busy">
        {(close) => (
          <ConfirmSheet {...texts} busy onConfirm={nothing} onCancel={close}>
            <Spinner />
          </ConfirmSheet>
        )}
      </Opens>
      <Opens what="Failed">
        {(close) => <ConfirmSheet {...texts} error={words.sentence} onConfirm={nothing} onCancel={close} />}
      </Opens>
      <Opens what="Very long">
        {(close) => (
          <ConfirmSheet
            title={words.longTitle}
            body={words.sentence.repeat(16)}
            confirm={words.title}
            onConfirm={close}
            onCancel={close}
          />
        )}
      </Opens>
    </>
  );
}

/**
 * Each choice uses its name as its id too, so what onPick hands back can be printed, and given
 * back as current, without a lookup. The names must differ for that to work.
 */
function Finding() {
  const [found, setFound] = useState('');
  const names = [words.title, words.longTitle, words.person];
  return (
    <>
      <Opens what="Find">
        {(close) => (
          <PickSheet
            title={words.title}
            subtitle={words.sentence}
            find={t('sidebar.search')}
            choices={names.map((name) => ({ id: name, name }))}
            current={found}
            noMatch={(query) => t('main-chat.no-match', { query })}
            onPick={(name) => {
              // The choice is stored above Opens, so it outlives the sheet that the next call
              // takes away.
              setFound(name);
              close();
            }}
            onClose={close}
          />
        )}
      </Opens>
      <output>{found}</output>
    </>
  );
}

/**
 * Both sheets write to the same state: a tag added in one becomes the value with which the other
 * opens. Saving sets the name and leaves the flag alone; the sheet goes when it calls onClose.
 */
function Names() {
  const [name, setName] = useState(words.title);
  return (
    <>
      <Opens what="Rename">
        {(close) => (
          <NameSheet
            title={t('common.edit')}
            subtitle={words.sentence}
            label={t('account.profile.name')}
            value={name}
            suffix=".pdf"
            onSave={setName}
            onClose={close}
          />
        )}
      </Opens>
      <Opens what="New tag">
        {(close) => <NewTagSheet what={words.title} onAdd={setName} onClose={close} />}
      </Opens>
      <output>{name}</output>
    </>
  );
}

/**
 * Entries are components. Those that need props or children are wrapped in an arrow function, the
 * others are given as they are.
 */
export const specimens: Specimens = {
  Menu: () => <Menu />,
  'Popover with a search field': () => (
    <Panel>
      <SearchPanel />
    </Panel>
  ),
  'Popover that locks': LockedPanel,
  'Layers in a narrow pane': Corners,
  'Sheets that ask': Confirmations,
  'Sheets for a name': Names,
  'Sheet to find one of many': Finding,
};
