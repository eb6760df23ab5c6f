import { memo, useState } from 'react';
import { useI18n } from '@/i18n/engine';
import { markOpened } from '@/media/dataMode';
import type { Message } from '@/messaging/types';
import { DownloadBadge } from './Badge';
import { useChatMedia, type Viewing, viewingOf } from './chatMedia';
import { GifImage } from './GifImage';
import { MediaFrame, MediaProblem } from './MediaFrame';
import { MediaViewer } from './MediaViewer';
import { hasNoFile, photoOf } from './mediaFiles';
import { Picture } from './Picture';
import { DownloadButton } from './ProgressBadge';
import { useAutoAllowed, usePicture } from './useRemote';

export interface MediaBubbleProps {
  message: Message;
  mine: boolean;
  onLongPress: () => void;
}

/** A photo or a GIF. */
export const ImageBubble = memo(function ImageBubble({ message, mine, onLongPress }: MediaBubbleProps) {
  const { id, conversation_id: conv, media_path: path, localUri, meta } = message;
  const { t } = useI18n();
  const chatMedia = useChatMedia();
  const [allowed, setAllowed] = useAutoAllowed('image', path, !!localUri);
  const { url, key, gone, onError, retry, ...picture } = usePicture(photoOf(message), allowed);
  const failed = picture.failed || hasNoFile(message);
  const [asked, setAsked] = useState(false);
  const [viewing, setViewing] = useState<Viewing | null>(null);

  const load = (isWanted: boolean) => {
    if (path) markOpened(path, isWanted);
    setAsked(isWanted);
    setAllowed(isWanted);
  };
  const press = () => {
    if (!allowed) load(true);
    else if (retry) retry();
    else if (url) setViewing(viewingOf(message, chatMedia?.()));
  };

  const what = meta?.gif ? t.gifTab : t.photo;
  const shown = { id, uri: failed ? '' : url, cacheKey: path, onError };
  const isGif = !!meta?.gif && !!shown.uri;
  let sign = null;
  if (failed) sign = <MediaProblem gone={gone} mine={mine} />;
  else if (!allowed) sign = <DownloadBadge bytes={meta?.size} />;
  const isComing = allowed && !url && !failed;
  return (
    <>
      <MediaFrame
        message={message}
        mine={mine}
        label={allowed ? what : `${what}. ${t.tapToDownload}`}
        onPress={press}
        onLongPress={onLongPress}
        picture={!isGif && !failed && !!shown.uri && <Picture key={key} {...shown} />}
        sign={sign}
        button={isComing && <DownloadButton path={path} asked={asked} onCancel={() => load(false)} />}
      >
        {isGif && <GifImage key={key} {...shown} conv={conv} onLongPress={onLongPress} />}
      </MediaFrame>
      {viewing && <MediaViewer {...viewing} onClose={() => setViewing(null)} />}
    </>
  );
});
