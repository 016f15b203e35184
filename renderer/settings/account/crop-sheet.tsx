import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { FormSheet } from '../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import { type Crop, cropSquare, dragged, FRAME, MAX_ZOOM, type Square, WHOLE } from './crop.ts';
import styles from './crop-sheet.module.css';

const PHOTO_EDGE = 512;
const JPEG_QUALITY = 0.85;
const ZOOM_STEP = 0.01;

export interface CroppedPhoto {
  bytes: Uint8Array;
  /** A data address of the same. */
  address: string;
}

interface CropSheetProps {
  /** A data address of the picture. */
  source: string;
  onSave: (photo: CroppedPhoto) => void;
  onClose: () => void;
}

export function CropSheet({ source, onSave, onClose }: CropSheetProps) {
  const { picture, unreadable, giveUp } = usePicture(source);
  const [crop, setCrop] = useState(WHOLE);
  const drag = useRef<{ x: number; y: number; crop: Crop }>(undefined);
  const zoom = useRef<HTMLInputElement>(null);
  // Where the sheet has to scroll, this leaves the frame and its zoom in sight.
  useEffect(() => zoom.current?.focus(), []);
  const square = picture && cropSquare(picture, crop);

  function begin(event: PointerEvent) {
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { x: event.clientX, y: event.clientY, crop };
  }

  function move({ clientX, clientY }: PointerEvent) {
    const start = drag.current;
    if (start && picture)
      setCrop(dragged(picture, start.crop, { x: clientX - start.x, y: clientY - start.y }));
  }

  function end() {
    drag.current = undefined;
  }

  function save() {
    const photo = picture && square && photoOf(picture, square);
    if (photo) onSave(photo);
    else giveUp();
  }

  return (
    <FormSheet title={t('account.profile.crop')} subtitle={t('account.profile.crop-hint')} close={onClose}>
      <div
        className={styles.frame}
        onPointerDown={begin}
        onPointerMove={move}
        onPointerUp={end}
        onPointerCancel={end}
      >
        {picture && square && (
          <img
            src={source}
            alt=""
            draggable={false}
            style={{
              width: (picture.width * FRAME) / square.size,
              height: (picture.height * FRAME) / square.size,
              translate: `${(-square.x * FRAME) / square.size}px ${(-square.y * FRAME) / square.size}px`,
            }}
          />
        )}
      </div>
      {unreadable && <InlineError>{t('account.profile.unreadable')}</InlineError>}
      <input
        ref={zoom}
        type="range"
        className={styles.zoom}
        aria-label={t('files.zoom')}
        min={1}
        max={MAX_ZOOM}
        step={ZOOM_STEP}
        value={crop.zoom}
        onChange={({ currentTarget }) => setCrop({ ...crop, zoom: currentTarget.valueAsNumber })}
      />
      <SheetButtons>
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button kind="primary" disabled={!picture} onClick={save}>
          {t('common.save')}
        </Button>
      </SheetButtons>
    </FormSheet>
  );
}

function usePicture(source: string) {
  const [picture, setPicture] = useState<HTMLImageElement>();
  const [unreadable, setUnreadable] = useState(false);
  useEffect(() => {
    const image = new Image();
    image.onload = () => (image.naturalWidth > 0 ? setPicture(image) : setUnreadable(true));
    image.onerror = () => setUnreadable(true);
    image.src = source;
    return () => {
      image.onload = null;
      image.onerror = null;
    };
  }, [source]);
  return { picture, unreadable, giveUp: () => setUnreadable(true) };
}

function photoOf(picture: HTMLImageElement, { x, y, size }: Square): CroppedPhoto | undefined {
  const canvas = document.createElement('canvas');
  canvas.width = PHOTO_EDGE;
  canvas.height = PHOTO_EDGE;
  const surface = canvas.getContext('2d');
  if (!surface) return undefined;
  // A JPEG has no transparency, and what is clear would turn black.
  surface.fillStyle = 'white';
  surface.fillRect(0, 0, PHOTO_EDGE, PHOTO_EDGE);
  surface.drawImage(picture, x, y, size, size, 0, 0, PHOTO_EDGE, PHOTO_EDGE);
  const address = canvas.toDataURL('image/jpeg', JPEG_QUALITY);
  const binary = atob(address.slice(address.indexOf(',') + 1));
  return { address, bytes: Uint8Array.from(binary, (sign) => sign.charCodeAt(0)) };
}
