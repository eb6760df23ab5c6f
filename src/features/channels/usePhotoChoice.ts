import { useState } from 'react';
import { useI18n } from '@/i18n/engine';
import { choosePhoto } from '@/media/choosePhoto';
import type { MediaItem } from '@/media/pick';
import { files } from '@/platform/files';

export interface ChosenPhoto {
  item: MediaItem;
  /** URI that displays the photo. */
  shown: string;
}

/** Lets the user choose a photo for something that is sent later. `side` and `square`: see `pickPhoto`. */
export function usePhotoChoice(onReady: (photo: ChosenPhoto) => void, side: number, square?: boolean) {
  const { t } = useI18n();
  /** The user has picked a photo that isn't ready yet. Whatever is sent now would go without it. */
  const [preparing, setPreparing] = useState(false);
  const choose = async () => {
    // Otherwise, closing a second file chooser would end the wait for the first photo.
    if (preparing) return;
    try {
      const item = await choosePhoto('library', t, side, square, () => setPreparing(true));
      if (item) onReady({ item, shown: await files.showable(item.uri) });
    } finally {
      setPreparing(false);
    }
  };
  return { preparing, choose };
}
