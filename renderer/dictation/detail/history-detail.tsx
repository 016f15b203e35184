/*
 * Shows one dictation: its title and actions at the top, then its words or the reason there are
 * none, then its time and length. A dictation whose text differs from what was said gets a second
 * block, with the dropped words struck through. Nothing is changed here directly: the buttons hand
 * the row and an action's name to `actions`, which the page shares with the list.
 */
import { type ReactNode, useMemo } from 'react';
import type { DictationHistoryRow } from '../../../main/dictation/dictation-history.ts';
import { DetailPage } from '../../kit/columns/detail-page.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { useExpiring } from '../../kit/page/use-expiring.ts';
import { useToday } from '../../kit/page/use-today.ts';
import { Properties, PropertyRow } from '../../kit/properties/property.tsx';
import { t } from '../../kit/translator.ts';
import { detailTitle, factLength, factTime, isCleaned, rowKind } from '../dictation-words.ts';
import { FailureLine } from '../failure-line.tsx';
import { RowButton } from '../row-button.tsx';
import type { RowActions } from '../use-row-actions.tsx';
import styles from './history-detail.module.css';
import { diffWords } from './spoken-words.ts';

/**
 * Handed to `useExpiring` as the lifetime of the tick that stands in for the copy icon.
 */
const TICK_MS = 2000;

interface HistoryDetailProps {
  row: DictationHistoryRow;
  actions: RowActions;
}

export function HistoryDetail({ row, actions }: HistoryDetailProps) {
  // Shared by the toolbar's button and the one beside the words, so both do the same.
  const copy = () => actions.run(row, 'copy');
  // The day is worded relative to today, as in "Yesterday", so the title depends on the current
  // date as well as on the row.
  const title = detailTitle(row, useToday());
  // The toolbar asks whether there is text, the body asks what kind of row it is. A failed
  // dictation that still has some text can therefore be pasted and copied, though the body shows
  // the failure line.
  return (
    <DetailPage
      label={title}
      head={
        <h2 className={styles.when} title={title}>
          {title}
        </h2>
      }
      actions={
        <>
          {row.text && (
            <>
              <Button size="toolbar" onClick={() => actions.run(row, 'paste-again')}>
                {t('dictation.detail.paste-again')}
              </Button>
              <span className={styles.copy}>
                <RowButton icon="copy" label={t('dictation.copy')} onClick={copy} />
              </span>
            </>
          )}
          <RowButton
            icon="menuDots"
            label={t('dictation.more')}
            opens="menu"
            onClick={(anchor) => actions.show(row, anchor)}
          />
        </>
      }
    >
      {rowKind(row) === 'text' ? (
        <>
          <Words
            caption={t(row.status === 'copied' ? 'dictation.detail.copied' : 'dictation.detail.pasted')}
            button={<CopyButton onCopy={copy}>{t('dictation.copy')}</CopyButton>}
          >
            {row.text}
          </Words>
          {isCleaned(row) && <SpokenWords row={row} onCopy={() => actions.run(row, 'use-original')} />}
        </>
      ) : (
        <FailureLine row={row} actions={actions} />
      )}
      <Properties>
        <PropertyRow name={t('dictation.detail.time')}>{factTime(row)}</PropertyRow>
        <PropertyRow name={t('dictation.detail.length')}>{factLength(row)}</PropertyRow>
      </Properties>
    </DetailPage>
  );
}

/** A dictation as it was said, with what the clean-up dropped struck through. */
function SpokenWords({ row: { raw, text }, onCopy }: { row: DictationHistoryRow; onCopy: () => void }) {
  // The comparison fills a table of spoken words by delivered words, so its result is kept until
  // one of the texts changes.
  const pieces = useMemo(() => diffWords(raw, text), [raw, text]);

  let at = 0;
  return (
    <Words
      quiet
      caption={t('dictation.detail.before-clean-up')}
      button={<CopyButton onCopy={onCopy}>{t('dictation.detail.copy-original')}</CopyButton>}
    >
      {pieces.map(({ text: words, removed }) => {
        const key = at;
        at += words.length;
        return removed ? <del key={key}>{words}</del> : words;
      })}
    </Words>
  );
}

function CopyButton({ onCopy, children }: { onCopy: () => void; children: string }) {
  const [copied, setCopied] = useExpiring<true>(TICK_MS);
  return (
    <Button
      kind="quiet"
      size="small"
      onClick={() => {
        // The tick follows the click at once and doesn't wait to hear how the action went.
        onCopy();
        setCopied(true);
      }}
    >
      <Icon name={copied ? 'check' : 'copy'} />
      {children}
    </Button>
  );
}

interface WordsProps {
  caption: string;
  button: ReactNode;
  quiet?: boolean;
  children: ReactNode;
}

/**
 * The caption is both the visible heading and the section's accessible name.
 */
function Words({ caption, button, quiet, children }: WordsProps) {
  return (
    <section className={styles.words} aria-label={caption} data-quiet={quiet || undefined}>
      <header>
        <h3>{caption}</h3>
        {button}
      </header>
      <p>{children}</p>
    </section>
  );
}
