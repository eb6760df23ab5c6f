import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { useLeave } from '@/foundation/links/useLeave';
import { Card, Row, Screen, TopBar } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useMediaPosting } from '../media/useMediaPosting';
import { groupAudience } from '../service';
import { PostingLine } from './PostingLine';

interface GroupStatusPostProps {
  myId: string;
  group: string;
}

/** Lets a member post a status that the whole group can see. */
export function GroupStatusPost({ myId, group }: GroupStatusPostProps) {
  const { t } = useI18n();
  const onPosted = useLeave();
  const { choose, progress, windows } = useMediaPosting({
    audience: () => groupAudience(group, myId),
    group,
    onPosted,
  });
  const isPosting = progress !== null;
  return (
    <Screen scroll narrow>
      <TopBar title={t.groupStatus} />
      <View style={styles.content}>
        <Text style={styles.hint}>{t.groupStatusHint}</Text>
        <Card>
          <Row
            icon="edit"
            title={t.textStatus}
            onPress={isPosting ? undefined : () => router.replace(`/status/text?group=${group}`)}
          />
        </Card>
        <Card>
          <Row icon="image" title={t.groupStatusMedia} onPress={isPosting ? undefined : () => choose('library')} />
        </Card>
        {isPosting && <PostingLine progress={progress} />}
      </View>
      {windows}
    </Screen>
  );
}

const styles = StyleSheet.create({
  content: { gap: space(4), padding: space(4) },
  hint: { fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(23), color: colors.inkSoft },
});
