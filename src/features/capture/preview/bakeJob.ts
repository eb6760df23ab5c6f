import type { ReactNode } from 'react';
import type { Picture } from '@/platform/types';
import type { Marks } from './marks';

export interface BakeJob {
  /** The picture file without marks. */
  uri: string;
  marks: Marks;
  /** Size of the new picture in pixels. */
  width: number;
  height: number;
  /**
   * The width at which the preview shows the picture. Text has a minimum size there, and must be sent as large as it
   * looked.
   */
  shownWidth: number;
}

export interface Baker {
  /** Renders the marks into a new JPEG file. Rejects if any mark can't be rendered. */
  bake(job: BakeJob): Promise<Picture>;
  /** The caller has to render this element. */
  stage: ReactNode;
}
