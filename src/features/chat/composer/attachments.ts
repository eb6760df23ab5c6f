/** The menu behind the plus. A feature whose messages can be seen adds its line here. */
import type { GridGroup, GridItem } from '@/foundation/ui/sheets';
import type { MediaFrom } from '@/media/pick';
import { groupCan } from '@/messaging/chatService';
import { addressBook } from '@/platform/addressBook';
import { picker } from '@/platform/picker';
import type { ComposerCore } from './composerCore';
import { pickContact, pickFitting, pickFittingDocument } from './picking';

export function attachments(composer: ComposerCore): GridGroup[] {
  const { t, room } = composer.chat();
  const mediaFrom = (from: MediaFrom) => async () => {
    const picked = await pickFitting(from, t);
    if (picked) composer.open({ picked });
  };
  const sendDocument = async () => {
    const item = await pickFittingDocument(t);
    if (item) composer.deliver({ kind: 'media', items: [item] });
  };
  const sendContact = async () => {
    const contact = await pickContact(composer.ownPhone(), t);
    if (contact) composer.deliver({ kind: 'contact', ...contact });
  };
  const canMedia = groupCan(room.details, 'media');
  const items: (GridItem | false)[] = [
    canMedia &&
      picker.hasCamera() && { icon: 'camera', label: t.camera, color: '#D9467A', onPress: mediaFrom('camera') },
    canMedia && { icon: 'image', label: t.galleryPhotosVideos, color: '#8A5CD6', onPress: mediaFrom('library') },
    canMedia && { icon: 'file', label: t.document, color: '#3D7EA6', onPress: sendDocument },
    !!addressBook.chooseOne && { icon: 'user', label: t.contactCard, color: '#E07B39', onPress: sendContact },
  ];
  return [{ items: items.filter((item) => !!item) }];
}
