/*
 * Lets the person pick the languages they speak from a menu of checkboxes, or leave it to
 * dictation. The preference is either "auto" or a list of codes; inside the row "auto" is treated
 * as an empty list and turned back when a choice goes out. The names come in the language of the
 * interface, and the menu is sorted by them.
 */
import { TOVRA_LANGUAGES } from '../../../main/account/dictation/dictation-languages.ts';
import type { DictationPrefs } from '../../../main/dictation/dictation-prefs.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { MenuChoice } from '../../kit/menus/menu-rows.tsx';
import { language, t } from '../../kit/translator.ts';
import { ChoiceButton } from '../rows/choice-button.tsx';
import { Row } from '../rows/row.tsx';
import styles from './languages-row.module.css';

type Languages = DictationPrefs['languages'];

/**
 * Fallback "none" makes an unknown code give undefined, so that languageName can go on to the
 * table and last to the code itself. By default Intl would return the code, and the table would
 * never be asked.
 */
const names = new Intl.DisplayNames(language, { type: 'language', fallback: 'none' });
const languageName = (code: string) => names.of(code) ?? TOVRA_LANGUAGES.get(code) ?? code;

/** Tagalog has two codes, and is offered under one. */
const LANGUAGE_CODES = [...TOVRA_LANGUAGES.keys()].filter((code) => code !== 'tl');
/**
 * Compares names by the rules of the interface language, where a plain comparison would put
 * accented letters after z.
 */
const inOrder = new Intl.Collator(language);

interface LanguagesRowProps {
  value: Languages;
  onChoose: (languages: Languages) => void;
}

/** The languages that are spoken, if dictation shouldn't find out by itself. */
export function LanguagesRow({ value, onChoose }: LanguagesRowProps) {
  const title = t('dictation.settings.input.languages');
  const chosen = value === 'auto' ? [] : value;
  // Sorts the new array that map makes, so LANGUAGE_CODES keeps its order.
  const sorted = LANGUAGE_CODES.map((code) => ({ code, name: languageName(code) })).sort((one, other) =>
    inOrder.compare(one.name, other.name),
  );

  // Adds the code at the end or takes it out. From ["en"], flipping "de" gives ["en", "de"].
  // Flipping "en" instead leaves nothing, which goes out as "auto", so an empty list is never
  // handed to onChoose.
  function flip(code: string) {
    const next = chosen.includes(code) ? chosen.filter((each) => each !== code) : [...chosen, code];
    onChoose(next.length === 0 ? 'auto' : next);
  }

  return (
    <Row title={title} detail={t('dictation.settings.input.languages-detail')}>
      <Popover
        kind="menu"
        label={title}
        className={styles.menu}
        trigger={({ open, toggle }) => (
          <ChoiceButton
            label={title}
            value={summary(chosen)}
            aria-haspopup="menu"
            aria-expanded={open}
            onClick={toggle}
          />
        )}
      >
        {() => (
          <>
            <MenuChoice checked={chosen.length === 0} onPick={() => onChoose('auto')}>
              {t('dictation.settings.input.auto')}
            </MenuChoice>
            {sorted.map(({ code, name }) => (
              <button
                key={code}
                type="button"
                role="menuitemcheckbox"
                aria-checked={chosen.includes(code)}
                onClick={() => flip(code)}
              >
                <span>{name}</span>
                {chosen.includes(code) && <Icon name="check" />}
              </button>
            ))}
          </>
        )}
      </Popover>
    </Row>
  );
}

/**
 * Keeps the button short: up to two languages are named, in the order they were picked, and three
 * or more become a count.
 */
function summary(chosen: readonly string[]): string {
  if (chosen.length === 0) return t('dictation.settings.input.auto');
  if (chosen.length > 2) return t('dictation.settings.input.languages-count', { count: chosen.length });
  return chosen.map(languageName).join(', ');
}
