interface Size {
  width: number;
  height: number;
}

/** Faces in smaller pictures are hard to recognise, so the grid scrolls instead. */
const SMALLEST = 140;
/** The shape of most cameras' pictures. */
const CAMERA_RATIO = 4 / 3;
/** Up to this number, two pictures in a row are large enough in any window. */
const FEW = 6;

/** The layout of several cameras: the rows share the height of the window. */
export function gridOf(cameras: number, { width, height }: Size) {
  const fitting = Math.round(Math.sqrt((cameras * width) / height / CAMERA_RATIO));
  const columns = cameras > FEW ? Math.max(2, Math.min(fitting, Math.floor(width / SMALLEST))) : 2;
  const rows = Math.max(2, Math.ceil(cameras / columns));
  return { columns, height: Math.max(SMALLEST, height / rows), isTall: height / rows < SMALLEST };
}
