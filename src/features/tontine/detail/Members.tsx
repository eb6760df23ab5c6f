import { Fragment } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/features/people';
import { confirm } from '@/foundation/alerts';
import { AvatarRow } from '@/foundation/ui/AvatarRow';
import { Card, IconButton, Sep } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Tag } from '../parts';
import { type TontineMember, tontineRemove } from '../tontines';
import type { Changeable } from './shared';

/** All members in the order in which they receive the pot. */
export function Members({ view: { tontine, me, members }, busy, change }: Changeable) {
  const { t } = useI18n();
  const mayRemove = me.isOwner && tontine.status === 'forming' && !busy;
  const remove = ({ id, name }: TontineMember) =>
    confirm(t, {
      message: `${t.tnRemove} ${name ?? ''}?`,
      action: 'OK',
      isDestructive: false,
      onConfirm: () => change(() => tontineRemove(tontine.id, id)),
    });
  return (
    <Card title={t.tnMembersTitle}>
      {members.map((member, at) => {
        const { id, name, position, hands, mult, strikes, received } = member;
        return (
          <Fragment key={id}>
            {at > 0 && <Sep inset={68} />}
            <AvatarRow
              avatar={<Avatar id={id} name={name ?? '?'} size={40} />}
              name={`${position ? `${position}. ` : ''}${name ?? '?'}${id === tontine.owner ? ' ★' : ''}`}
              end={
                <View style={styles.signs}>
                  {(hands > 1 || mult > 1) && <Tag label={t.tnShareTag(hands, mult)} tone="mute" />}
                  {strikes > 0 && <Tag label={`${strikes} ${t.tnStrikes}`} tone="bad" />}
                  {received && <Text style={styles.received}>💰</Text>}
                </View>
              }
              action={
                mayRemove && id !== tontine.owner ? (
                  <IconButton
                    icon="close"
                    color={colors.danger}
                    label={`${t.tnRemove} ${name ?? ''}`}
                    onPress={() => remove(member)}
                  />
                ) : undefined
              }
            />
          </Fragment>
        );
      })}
    </Card>
  );
}

const styles = StyleSheet.create({
  signs: { flexDirection: 'row', alignItems: 'center', gap: space(1.5) },
  received: { fontFamily: fonts.body, fontSize: fs(17) },
});
