/*
 * Draws a search's map as one large button, with the user's point and the numbered markers laid
 * over the picture. The picture has to load first, because its natural size gives the frame
 * against which the markers are placed. The row that is hovered comes in from the parent and marks
 * the marker with the same index.
 */
import { type SyntheticEvent, useState } from 'react';
import type { PlaceMapImage } from '../../../../main/chat/places.ts';
import type { Coordinate, PlaceSearch } from '../../../../main/library/transcript/place-search.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { markerPosition } from './map-rules.ts';
import { userPosition } from './place-links.ts';
import { Badge } from './place-row.tsx';
import styles from './places.module.css';

interface PlaceMapProps {
  search: PlaceSearch;
  /** None while it loads. */
  image?: PlaceMapImage;
  /**
   * An index into search.places, as the rows report it.
   */
  hovered?: number;
  onOpen: () => void;
}

/** The world's pixels that a picture spans. */
interface Frame {
  /**
   * Says which picture was measured, so that its size isn't used for the next one.
   */
  dataUrl: string;
  width: number;
  height: number;
}

/** The back end draws for dense screens. */
const DENSITY = 2;

export function PlaceMap({ search, image, hovered, onOpen }: PlaceMapProps) {
  const [frame, setFrame] = useState<Frame>();
  if (!image)
    return (
      <div className={styles.loading}>
        <Icon name="mapPin" />
      </div>
    );

  // A new image arrives here before its picture has loaded. Until measure has run for it, the
  // frame still holds the old dataUrl and the markers are left out.
  const { dataUrl } = image;
  function measure({ currentTarget: { naturalWidth, naturalHeight } }: SyntheticEvent<HTMLImageElement>) {
    // A picture 1280 pixels wide gives a frame of 640, the unit in which markerPosition counts.
    setFrame({ dataUrl, width: naturalWidth / DENSITY, height: naturalHeight / DENSITY });
  }
  return (
    <button type="button" className={styles.map} aria-label={t('noriva-ai.places.map-open')} onClick={onOpen}>
      <img src={dataUrl} alt="" draggable={false} onLoad={measure} />
      {frame?.dataUrl === dataUrl && (
        <Markers search={search} image={image} frame={frame} hovered={hovered} />
      )}
      <span className={styles.caption}>
        {t('noriva-ai.places.open-in-maps')}
        <Icon name="arrowUpRight" />
      </span>
    </button>
  );
}

interface MarkersProps {
  search: PlaceSearch;
  image: PlaceMapImage;
  frame: Frame;
  hovered?: number;
}

function Markers({ search, image, frame, hovered }: MarkersProps) {
  const { places } = search;
  const user = userPosition(search);
  function at(point: Coordinate) {
    const { left, top } = markerPosition(point, image, frame.width, frame.height);
    return { left: `${left}%`, top: `${top}%` };
  }
  // Where markers overlap, the earlier place lies on top: three places get the z-indexes 4, 3 and
  // 2.
  return (
    <>
      {user && <span className={styles.user} style={at(user)} />}
      {places.map((place, row) => (
        <span
          key={place.id}
          className={styles.marker}
          style={{ ...at(place), zIndex: places.length - row + 1 }}
          data-hovered={row === hovered || undefined}
        >
          <Badge index={row} closed={place.openNow === false} />
        </span>
      ))}
    </>
  );
}
