/*
 * Lets somebody pick a group, theme, language and size, and shows the result in an iframe. The
 * choices are one `View` in state, started from the page's address and written back to it on each
 * change. The iframe loads the same page with `bare` set, so that its own document reads the
 * choices afresh from its address.
 */
import { useState } from 'react';
import { APP_LANGUAGES, LANGUAGE_NAMES } from '../../../catalogs/languages.ts';
import { SegmentedControl } from '../../kit/controls/segmented-control.tsx';
import styles from './frame.module.css';
import { GROUPS, titleOf } from './groups.ts';
import { addressOf, SIZES, THEMES, type View, view } from './view.ts';

/** The list of groups, the ways to look at one, and the one that is looked at. */
export function Frame() {
  // An address without a group falls back to the first one in sorted order, or to an empty name if
  // there are none.
  const [shown, setShown] = useState<View>({ ...view, group: view.group || (GROUPS[0] ?? '') });

  // Takes only the fields that change and keeps the rest of the view.
  function look(change: Partial<View>) {
    const next = { ...shown, ...change };
    setShown(next);
    // Replaces the current history entry, so trying out themes and sizes doesn't fill the Back
    // button with steps, while a reload returns to the same view.
    history.replaceState(null, '', addressOf(next));
    // Only the frame's own document is set here; the one in the iframe sets its scheme from its
    // address.
    document.documentElement.style.colorScheme = next.theme;
  }

  // "360x640" gives a width of 360 and a height of 640. "full" contains no "x", so `height` is
  // undefined and the iframe gets no inline size.
  const [width, height] = shown.size.split('x');
  return (
    <div className={styles.frame}>
      <nav>
        <h1>Gallery</h1>
        {GROUPS.map((group) => (
          <button
            key={group}
            type="button"
            aria-current={group === shown.group || undefined}
            onClick={() => look({ group })}
          >
            {titleOf(group)}
          </button>
        ))}
      </nav>
      <header>
        <SegmentedControl
          radio
          fitted
          label="Theme"
          options={THEMES.map((value) => ({ value, label: titleOf(value) }))}
          value={shown.theme}
          onChange={(theme) => look({ theme })}
        />
        <SegmentedControl
          radio
          fitted
          label="Language"
          options={APP_LANGUAGES.map((value) => ({ value, label: LANGUAGE_NAMES[value] }))}
          value={shown.language}
          onChange={(language) => look({ language })}
        />
        <SegmentedControl
          radio
          fitted
          label="Size"
          options={SIZES.map((value) => ({ value, label: titleOf(value.replace('x', ' × ')) }))}
          value={shown.size}
          onChange={(size) => look({ size })}
        />
      </header>
      <div className={styles.stage}>
        <iframe
          title={titleOf(shown.group)}
          src={addressOf({ ...shown, bare: true })}
          style={height ? { width: `${width}px`, height: `${height}px` } : undefined}
        />
      </div>
    </div>
  );
}
