/*
 * Lists each file by its newest version, with the earlier ones below it while its path is in
 * `unfolded`. Selection and folding are both held by the caller: clicks and keys go out through
 * `onSelect` and `onFold`, and come back as props. Selection goes by output id, so two versions of
 * one file are separate rows, whereas folding goes by path.
 */
import type { MouseEvent } from 'react';
import { dotted } from '../../../main/base/values/text.ts';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import type { OutputInfos } from '../../../main/files/output-info.ts';
import type { ConversationFile, OutputVersion } from '../../conversation/outputs/conversation-files.ts';
import {
  outputIcon,
  outputMeta,
  outputStateLine,
  outputStatus,
} from '../../conversation/outputs/output-words.ts';
import { useListSplit } from '../../kit/columns/list-split.tsx';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { formatBytes, formatTime } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { GridCell, GridRow } from '../../kit/lists/grid-parts.tsx';
import rowStyles from '../../kit/lists/rows.module.css';
import { useListSelection } from '../../kit/lists/use-list-selection.ts';
import { t } from '../../kit/translator.ts';
import styles from './output-rows.module.css';

interface OutputRowsProps {
  files: readonly ConversationFile[];
  infos: OutputInfos;
  /**
   * The id of a version, not of a file. If it is an earlier version in a folded file, no row is
   * marked as selected.
   */
  selectedId: string;
  onSelect: (outputId: string) => void;
  /**
   * Gets the version whose row was clicked, which may be an earlier one.
   */
  onMenu: (event: MouseEvent, output: AgentOutput) => void;
  /** The paths whose earlier versions are listed too. */
  unfolded: ReadonlySet<string>;
  /**
   * Takes the path because it belongs to the file as a whole, while the output id differs from
   * version to version.
   */
  onFold: (path: string) => void;
}

/** What a conversation made: each file once, as it is now, and what it was before where that is asked for. */
export function OutputRows({
  files,
  infos,
  selectedId,
  onSelect,
  onMenu,
  unfolded,
  onFold,
}: OutputRowsProps) {
  const { listRef, listClass, style, handle } = useListSplit(selectedId);
  // `order` has to name the same rows in the same sequence as the drawing below, or the selection
  // would move to rows that are not there. With versions a3, a2, a1 and b1 it is a3, b1 when
  // folded, and a3, a2, a1, b1 when the first file is open.
  const selection = useListSelection({
    order: files.flatMap(({ path, versions }) =>
      (unfolded.has(path) ? versions : versions.slice(0, 1)).map(({ output }) => output.id),
    ),
    selectedId,
    onSelect,
    listRef,
    multi: false,
  });
  // Shared by the rows of newest and earlier versions, so that both are selected and open their
  // menu in the same way.
  const rowOf = (output: AgentOutput) => ({
    'aria-selected': output.id === selectedId,
    'data-row-id': output.id,
    onClick: (event: MouseEvent) => selection.click(event, output.id),
    onContextMenu: (event: MouseEvent) => onMenu(event, output),
  });

  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout */}
      <div
        ref={listRef}
        role="grid"
        aria-label={t('agent.files')}
        className={`${listClass} ${rowStyles.rows} ${styles.list}`}
        style={style}
        onKeyDown={selection.onKeyDown}
      >
        {files.map((file) => {
          // Versions come newest first. The first is the row of the file, and the rest are shown
          // on demand; a file with a single version gets no button.
          const [{ output }, ...earlier] = file.versions;
          const isOpen = unfolded.has(file.path);
          // Each file gives a pair: its row, and either the rows of its earlier versions or
          // `false`, which React draws as nothing.
          return [
            <GridRow key={output.id} className={styles.row} title={file.path} {...rowOf(output)}>
              <GridCell className={styles.file}>
                <OutputLine file={file} infos={infos} />
              </GridCell>
              {earlier.length > 0 && (
                <GridCell>
                  <button
                    type="button"
                    className={styles.versions}
                    aria-expanded={isOpen}
                    onClick={(event) => {
                      // The button lies within the row, whose own click handler would otherwise
                      // select the file as well.
                      event.stopPropagation();
                      onFold(file.path);
                    }}
                  >
                    {t('files.made.versions', { count: file.versions.length })}
                    <Icon name={isOpen ? 'chevronDown' : 'chevronRight'} />
                  </button>
                </GridCell>
              )}
            </GridRow>,
            isOpen &&
              earlier.map((version, place) => (
                <GridRow key={version.output.id} className={styles.earlier} {...rowOf(version.output)}>
                  <GridCell>{versionLabel(version, earlier.length - place)}</GridCell>
                </GridRow>
              )),
          ];
        })}
      </div>
      {handle}
    </>
  );
}

function OutputLine({ file, infos }: Pick<OutputRowsProps, 'infos'> & { file: ConversationFile }) {
  // The line describes the newest version, even while an earlier one of the same file is selected.
  const [{ output }] = file.versions;
  const info = infos[output.id];
  // Decides the spinner and the second line. Where the status has no words of its own,
  // `outputStateLine` gives nothing and the general facts about the file take its place.
  const status = outputStatus(output, info);
  return (
    <>
      <Icon name={outputIcon(output)} />
      <span className={styles.words} data-status={status}>
        <span>
          {file.folder}
          <b>{output.name}</b>
        </span>
        <small>
          {status === 'uploading' && <Spinner />}
          {outputStateLine(output, status, 'row') ?? outputMeta(output, info)}
        </small>
      </span>
    </>
  );
}

/** The oldest version is the first. */
function versionLabel({ output, at }: OutputVersion, number: number): string {
  // The numbers run against the order of the list. Of three versions two are earlier: place 0 gets
  // 2 - 0 = 2 and place 1 gets 2 - 1 = 1. The newest would be 3, which is the count on the button.
  return dotted(t('files.made.version', { number }), formatTime(at), formatBytes(output.bytes));
}
