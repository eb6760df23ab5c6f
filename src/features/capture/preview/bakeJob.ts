import type { ReactNode } from 'react';
import type { Picture } from '@/platform/types';
import type { Marks } from './marks';

export interface BakeJob {
  /** The picture as it is, without marks. */
  uri: string;
  marks: Marks;
  /** Size of the new picture in pixels. */
  width: number;
  height: number;
  /** How wide the picture is shown. Letters have a least size there, and go out as large as they were seen. */
  shownWidth: number;
}

export interface Baker {
  /** Gives a new JPEG file with the marks in it. Fails rather than leave one out. */
  bake(job: BakeJob): Promise<Picture>;
  /** Drawn by whoever bakes. */
  stage: ReactNode;
}
