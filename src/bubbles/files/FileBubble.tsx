import { isAudioFile } from '../contents';
import type { MediaBubbleProps } from '../media/ImageBubble';
import { AudioFileBubble } from './AudioFileBubble';
import { DocumentBubble } from './DocumentBubble';

export const FileBubble = (props: MediaBubbleProps) =>
  isAudioFile(props.message) ? <AudioFileBubble {...props} /> : <DocumentBubble {...props} />;
