export interface PictureSize {
  width: number;
  height: number;
}

/** An image that the system has decoded. */
export interface Picture {
  size: PictureSize;
  resize: (size: PictureSize) => Picture;
  png: () => Uint8Array;
  /** The quality goes from 0 to 100. */
  jpeg: (quality: number) => Uint8Array;
}
