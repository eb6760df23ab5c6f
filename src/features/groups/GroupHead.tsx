/** The top of a group's info page: its photo, its name and its size. */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { GroupAvatar } from '@/features/people';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { Sheet } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import type { MediaFrom } from '@/media/pick';
import { groupCan } from '@/messaging/chatService';
import type { ChatDetails } from '@/messaging/types';
import { changeGroupPhoto, chooseGroupPhoto } from './groupPhoto';

interface GroupHeadProps {
  conv: string;
  details: ChatDetails;
  /** Runs a change of the group, then reloads the group or shows an error. */
  run: (change: () => Promise<unknown>) => void;
  onRename: () => void;
}

export function GroupHead({ conv, details, run, onRename }: GroupHeadProps) {
  const { t } = useI18n();
  const [photoSheet, setPhotoSheet] = useState(false);
  const { photoPath } = details;
  const mayEdit = groupCan(details, 'info');
  const takePhoto = async (from: MediaFrom) => {
    const photo = await chooseGroupPhoto(from, t);
    if (photo) run(() => changeGroupPhoto(conv, photo, photoPath));
  };
  return (
    <View style={styles.head}>
      <Tap role="button" aria-label={t.groupPhoto} disabled={!mayEdit} onPress={() => setPhotoSheet(true)}>
        <GroupAvatar path={photoPath} size={104} />
        {mayEdit && (
          <View style={styles.camera}>
            <Icon name="camera" size={18} color={colors.white} />
          </View>
        )}
      </Tap>
      <Tap role="button" accessibilityHint={t.renameGroup} disabled={!mayEdit} onPress={onRename} style={styles.title}>
        <Text role="heading" style={styles.name}>
          {details.title}
          {mayEdit && (
            <View style={styles.pencil}>
              <Icon name="edit" size={18} color={colors.muted} />
            </View>
          )}
        </Text>
      </Tap>
      <Text style={styles.detail}>{t.membersCount(details.members.length)}</Text>
      <Sheet
        visible={photoSheet}
        onClose={() => setPhotoSheet(false)}
        title={t.groupPhoto}
        options={[
          { icon: 'camera', label: t.takePhoto, onPress: () => takePhoto('camera') },
          { icon: 'image', label: t.choosePhoto, onPress: () => takePhoto('library') },
          ...(photoPath
            ? [
                {
                  icon: 'trash' as const,
                  danger: true,
                  label: t.removePhoto,
                  onPress: () => run(() => changeGroupPhoto(conv, null, photoPath)),
                },
              ]
            : []),
        ]}
      />
    </View>
  );
}

/** The same for the user's notes, which have neither a photo nor a name of their own. */
export function NotesHead() {
  const { lang } = useI18n();
  return (
    <View style={styles.head}>
      <GroupAvatar isNotes size={104} />
      <Text style={[styles.detail, styles.title]}>{smallText(lang, 'notesSub')}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', paddingTop: space(2) },
  camera: {
    position: 'absolute',
    end: -6,
    bottom: -6,
    width: 36,
    height: 36,
    borderRadius: 18,
    borderWidth: 3,
    borderColor: colors.ground,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  title: { justifyContent: 'center', minHeight: 44, marginTop: space(3) },
  /** The pencil is part of the name's text, so that it follows the last word of a long name. */
  pencil: { width: 26, height: 18, alignItems: 'flex-end' },
  name: {
    fontFamily: fonts.display,
    fontSize: fs(25),
    lineHeight: fs(32),
    color: colors.ink,
    textAlign: 'center',
  },
  detail: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21), color: colors.muted },
});
