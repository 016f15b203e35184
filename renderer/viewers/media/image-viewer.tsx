/*
 * Shows one picture that can be zoomed, dragged and stepped through, with an optional bar of facts
 * and buttons below. Pointer, wheel, keys and buttons act on the same controls from useImageView,
 * and each change comes back as a new view that becomes the style of the img. There are no
 * controls until the img has loaded and the stage is measured; until then zooming and fitting do
 * nothing.
 */
import { useState } from 'react';
import { dotted } from '../../../main/base/values/text.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import type { ImageNeighbours } from '../../kit/files/file-list.ts';
import { formatBytes, formatDate } from '../../kit/formats/time.ts';
import { t } from '../../kit/translator.ts';
import type { ViewedFile } from '../frame/viewer.ts';
import type { Size } from './image-view.ts';
import styles from './image-viewer.module.css';
import { type ImageControls, useImageView, ZOOM_STEP } from './use-image-view.ts';
import { usePointer, useStageSize, useViewerKeys, useWheelZoom } from './use-stage.ts';

interface ImageViewerProps {
  file: ViewedFile;
  url: string;
  neighbours: ImageNeighbours<ViewedFile>;
  /** Shows another picture. */
  onStep: (fileId: string) => void;
  /** Without the bar below it. */
  compact: boolean;
  onFailed: () => void;
}

export function ImageViewer({ file, url, neighbours, onStep, compact, onFailed }: ImageViewerProps) {
  const { previous, next } = neighbours;
  // Held in state and not in a ref: the size and wheel hooks attach to the element in effects that
  // depend on it, so its arrival has to cause another render.
  const [stage, setStage] = useState<HTMLElement | null>(null);
  const [image, setImage] = useState<Size>();
  const controls = useImageView(useStageSize(stage), image);
  useWheelZoom(stage, controls);
  // Without a neighbour on that side the entry is undefined, and the arrow key keeps its usual
  // effect. Zooming out by 1 / 1.25 = 0.8 undoes one step in, unless a limit of the scale was met.
  useViewerKeys({
    ArrowLeft: previous && (() => onStep(previous.id)),
    ArrowRight: next && (() => onStep(next.id)),
    '+': () => controls?.zoom(ZOOM_STEP),
    '=': () => controls?.zoom(ZOOM_STEP),
    '-': () => controls?.zoom(1 / ZOOM_STEP),
    '0': () => controls?.fit(),
  });

  return (
    <>
      <div className={styles.place}>
        <figure ref={setStage} className={styles.stage} {...usePointer(controls)}>
          <img
            src={url}
            alt={file.name}
            draggable={false}
            style={controls && image && placed(controls, image)}
            onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
              setImage({ width: naturalWidth, height: naturalHeight })
            }
            onError={onFailed}
          />
        </figure>
        {previous && (
          <span className={styles.step}>
            <IconButton
              icon="chevronLeft"
              label={t('files.previous-image')}
              onClick={() => onStep(previous.id)}
            />
          </span>
        )}
        {next && (
          <span className={styles.step} data-next>
            <IconButton icon="chevronRight" label={t('files.next-image')} onClick={() => onStep(next.id)} />
          </span>
        )}
      </div>
      {!compact && <ImageBar file={file} image={image} neighbours={neighbours} controls={controls} />}
    </>
  );
}

/**
 * The percentages count from the unscaled size, so an 800 × 600 picture at x 100, y 0 is shifted
 * by -300px both ways. CSS applies `translate` outside `scale`, which keeps x and y in stage
 * pixels at any zoom.
 */
function placed({ view: { x, y, scale } }: ImageControls, { width, height }: Size) {
  return {
    width,
    height,
    visibility: 'visible',
    translate: `calc(${x}px - 50%) calc(${y}px - 50%)`,
    scale: String(scale),
  } as const;
}

interface ImageBarProps extends Pick<ImageViewerProps, 'file' | 'neighbours'> {
  image: Size | undefined;
  controls: ImageControls | undefined;
}

function ImageBar({ file, image, neighbours: { position, total }, controls }: ImageBarProps) {
  // An entry is undefined or false where there is nothing to tell: the dimensions before loading,
  // the position when the picture is the only one.
  const facts = [
    image && `${image.width} × ${image.height}`,
    formatBytes(file.size),
    formatDate(file.updatedAt),
    total > 1 && t('files.match-of', { index: position, count: total }),
  ];
  // A scale of 0.333 reads 33%; without controls the output reads 100%.
  return (
    <footer className={styles.bar}>
      <span className={styles.facts}>{dotted(...facts)}</span>
      <IconButton
        small
        icon="zoomOut"
        label={t('files.zoom-out')}
        onClick={() => controls?.zoom(1 / ZOOM_STEP)}
      />
      <output aria-label={t('files.zoom')}>{Math.round((controls?.view.scale ?? 1) * 100)}%</output>
      <IconButton small icon="zoomIn" label={t('files.zoom-in')} onClick={() => controls?.zoom(ZOOM_STEP)} />
      <IconButton small icon="fitWindow" label={t('files.fit')} onClick={() => controls?.fit()} />
    </footer>
  );
}
