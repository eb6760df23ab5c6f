/** Maps each kind of message to its view: the views of this folder, and those that features add through `slots.ts`. */
import type { Message } from '@/messaging/types';
import { ContactBubble } from './ContactBubble';
import { FileBubble } from './files/FileBubble';
import { ImageBubble } from './media/ImageBubble';
import { VideoBubble } from './media/VideoBubble';
import { OfficialBubble } from './OfficialBubble';
import { type KindView, kindViews, type ViewKey } from './slots';
import { VoiceBubble } from './voice/VoiceBubble';

const views: { [Key in ViewKey]?: KindView } = {
  official: {
    frame: 'bare',
    draw: ({ message }, onLongPress) => <OfficialBubble body={message.body} onLongPress={onLongPress} />,
  },
  image: {
    frame: 'photo',
    draw: ({ message, mine }, onLongPress) => <ImageBubble {...{ message, mine, onLongPress }} />,
  },
  video: {
    frame: 'photo',
    draw: ({ message, mine }, onLongPress) => <VideoBubble {...{ message, mine, onLongPress }} />,
  },
  file: {
    captioned: true,
    timeInside: true,
    draw: ({ message, mine }, onLongPress) => <FileBubble {...{ message, mine, onLongPress }} />,
  },
  contact: {
    timeInside: true,
    draw: ({ message, mine, myId }, onLongPress) => <ContactBubble {...{ message, mine, myId, onLongPress }} />,
  },
  voice: { timeInside: true, draw: ({ message, mine }) => <VoiceBubble message={message} mine={mine} /> },
};

export function viewOf({ kind, view_once, meta }: Message): KindView | undefined {
  const medium = kind === 'image' || kind === 'video';
  const key = medium && view_once ? 'viewOnce' : kind === 'video' && meta?.round ? 'round' : kind;
  return kindViews.get(key as ViewKey) ?? (Object.hasOwn(views, key) ? views[key as ViewKey] : undefined);
}

/** The text that a bubble shows below its photo, video or file. */
export function captionOf(message: Message): string {
  const view = viewOf(message);
  return view?.frame === 'photo' || view?.captioned ? message.body : '';
}

export const packLinkCard: KindView['draw'] = (bubble, onLongPress) =>
  kindViews.get('packLink')?.draw(bubble, onLongPress) ?? null;
