import { router, useNavigation } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Avatar, InfoPage } from '@/features/people';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { AvatarRow } from '@/foundation/ui/AvatarRow';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Card, Row, Sep } from '@/foundation/ui/kit';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { colors, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type Community, myCommunities } from './communityService';
import { NewCommunity } from './NewCommunity';

const open = (id: string) => router.push(`/community/${id}`);
const NO_DRAFT = { name: '', about: '' };

export function CommunitiesScreen() {
  const { t } = useI18n();
  const { value: communities, failed, load } = useLoaded(myCommunities);
  const [isCreating, setCreating] = useState(false);
  const [draft, setDraft] = useState(NO_DRAFT);
  const navigation = useNavigation();
  return (
    <InfoPage title={t.communities}>
      <Body style={styles.hint}>{t.communitiesHint}</Body>
      <Card>
        <Row icon="plus" title={t.newCommunity} onPress={() => setCreating(true)} />
      </Card>
      {!communities && <WaitingScreen failed={failed} retry={load} />}
      {!!communities?.length && (
        <Card>
          {communities.map((community, at) => [
            at > 0 && <Sep key={`${community.id} line`} inset={76} />,
            <CommunityRow key={community.id} {...community} />,
          ])}
        </Card>
      )}
      {isCreating && (
        <NewCommunity
          draft={draft}
          onDraft={setDraft}
          onClose={() => setCreating(false)}
          onCreated={(id) => {
            setCreating(false);
            setDraft(NO_DRAFT);
            // The user may have left this screen while the community was being created.
            if (navigation.isFocused()) open(id);
          }}
        />
      )}
    </InfoPage>
  );
}

function CommunityRow({ id, name, description, photo_path, groups }: Community) {
  const { t } = useI18n();
  return (
    <AvatarRow
      avatar={<Avatar id={id} name={name} path={photo_path} />}
      name={name}
      detail={[t.groupsCount(groups), description].filter(Boolean).join(' · ')}
      end={<Icon name="chevron" size={18} color={colors.muted} />}
      onPress={() => open(id)}
    />
  );
}

const styles = StyleSheet.create({ hint: { marginHorizontal: space(3) } });
