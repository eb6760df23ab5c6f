import { router } from 'expo-router';
import { type ReactNode, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { productLink } from '@/foundation/links/links';
import { Chip } from '@/foundation/ui/Chip';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Button, Tap } from '@/foundation/ui/kit';
import { shareText } from '@/foundation/ui/share';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { labelled } from '@/i18n/labelled';
import { smallText } from '@/i18n/smallText';
import { attrFieldsFor, attrText } from '../attributes';
import { isServiceShop } from '../categories';
import { minutesLabel, priceLabel } from '../labels';
import { type Product, productPhotos } from '../products';
import { ShopWindow } from '../ShopWindow';
import { type Choices, isComplete } from './cart';
import { Gallery } from './Gallery';
import type { ShopLook } from './shopLook';

interface ProductSheetProps {
  product: Product;
  category: string;
  look: ShopLook;
  /** Location of the shop. */
  place: string;
  /** Whether the shop has a profile page. */
  hasProfile: boolean;
  /** The seller looks at an own product, and can only share it. */
  isMine: boolean;
  /** A question to the seller is being sent. */
  asking: boolean;
  onAsk: (isEnquiry: boolean) => void;
  onAdd: (choices: Choices) => void;
  onClose: () => void;
}

/** All details of a product, with buttons to order it or to ask about it. */
export function ProductSheet(props: ProductSheetProps) {
  const { product, category, look, place, hasProfile, isMine, asking, onAsk, onAdd, onClose } = props;
  const { t, lang } = useI18n();
  const [choices, setChoices] = useState<Choices>([]);
  const price = priceLabel(product, lang);
  const isGone = product.sold_out;
  const where = product.location || place;
  const details = attrFieldsFor(category).filter(({ key }) => product.attrs[key]);

  const choose = (group: number, value: string) =>
    setChoices((old) =>
      product.options.map((_, at) => (at !== group ? old[at] : old[at] === value ? undefined : value)),
    );
  const add = () => {
    if (isComplete(product, choices)) onAdd(choices);
    else showAlert('', look.choose);
  };
  const openProfile = () => {
    onClose();
    router.push(`/business/profile?owner=${product.owner}`);
  };
  const share = () => shareText(t.productShareText(product.name, price, productLink(product.owner, product.id)), t);

  return (
    <ShopWindow
      onClose={onClose}
      aside={<Gallery paths={productPhotos(product)} />}
      foot={
        isMine ? (
          <Button icon="share" label={t.productShare} onPress={share} />
        ) : (
          <View style={styles.foot}>
            <SideButton label={t.productAsk} busy={asking} onPress={() => onAsk(false)} style={styles.ask}>
              <Text style={styles.askLabel}>{t.productAsk}</Text>
            </SideButton>
            <SideButton label={t.productShare} onPress={share}>
              <Icon name="share" size={22} color={colors.primary} />
            </SideButton>
            {(look.enquiry || product.price !== null) && (
              <View style={styles.main}>
                <Button
                  label={isGone ? look.gone : look.main}
                  disabled={isGone || (!!look.enquiry && asking)}
                  onPress={look.enquiry ? () => onAsk(true) : add}
                />
              </View>
            )}
          </View>
        )
      }
    >
      <Text role="heading" style={styles.name}>
        {product.name}
      </Text>
      {!!price && <Text style={styles.price}>{isolateNumber(price)}</Text>}
      {isServiceShop(category) && !!product.duration && (
        <Text style={styles.line}>{`⏱ ${minutesLabel(product.duration)}`}</Text>
      )}
      {!!product.description && <Text style={styles.description}>{product.description}</Text>}
      {!!where && <Text style={styles.line}>{`📍 ${where}`}</Text>}
      {isGone && <Text style={styles.gone}>{look.gone}</Text>}

      {details.length > 0 && (
        <View style={styles.details}>
          {details.map((field) => (
            <Text key={field.key} style={styles.detail}>
              <Text style={styles.label}>{labelled(smallText(lang, field.customerLk ?? field.lk), '', lang)}</Text>
              {attrText(field, product.attrs[field.key]!, lang)}
            </Text>
          ))}
        </View>
      )}
      {product.options.map(({ name, values }, group) => (
        <View key={group} role="group" aria-label={name} style={styles.group}>
          <Text style={styles.groupName}>{name}</Text>
          <View style={styles.chips}>
            {values.map((value) => (
              <Chip
                toggles
                key={value}
                label={value}
                chosen={choices[group] === value}
                onPress={() => choose(group, value)}
              />
            ))}
          </View>
        </View>
      ))}

      {hasProfile && (
        <Tap role="link" onPress={openProfile} style={({ pressed }) => [styles.shop, pressed && styles.pressed]}>
          <Icon name="store" size={20} color={colors.primary} />
          <Text style={styles.link}>{t.viewShopProfile}</Text>
        </Tap>
      )}
    </ShopWindow>
  );
}

interface SideButtonProps {
  /** Label for screen readers. */
  label: string;
  busy?: boolean;
  onPress: () => void;
  style?: ViewStyle;
  children: ReactNode;
}

const SideButton = ({ label, busy = false, onPress, style, children }: SideButtonProps) => (
  <Tap
    role="button"
    aria-label={label}
    aria-busy={busy}
    aria-disabled={busy}
    disabled={busy}
    onPress={onPress}
    style={({ pressed }) => [styles.sideButton, style, pressed && styles.pressed]}
  >
    {busy ? <ActivityIndicator color={colors.primary} /> : children}
  </Tap>
);

const styles = StyleSheet.create({
  name: {
    alignSelf: 'flex-start',
    marginTop: space(4),
    fontFamily: fonts.display,
    fontSize: fs(25),
    lineHeight: fs(31),
    color: colors.ink,
  },
  price: {
    alignSelf: 'flex-start',
    marginTop: space(1),
    fontFamily: fonts.bodyBold,
    fontSize: fs(21),
    lineHeight: fs(28),
    color: colors.primary,
  },
  gone: {
    alignSelf: 'flex-start',
    marginTop: space(1),
    fontFamily: fonts.bodyBold,
    fontSize: fs(15.5),
    color: colors.danger,
  },
  line: {
    alignSelf: 'flex-start',
    marginTop: space(1.5),
    fontFamily: fonts.bodyMedium,
    fontSize: fs(15),
    lineHeight: fs(21),
    color: colors.muted,
  },
  description: {
    alignSelf: 'flex-start',
    marginTop: space(3),
    fontFamily: fonts.body,
    fontSize: fs(16),
    lineHeight: fs(24),
    color: colors.inkSoft,
  },
  group: { marginTop: space(5), gap: space(2) },
  groupName: { fontFamily: fonts.bodyBold, fontSize: fs(15.5), color: colors.ink },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 6 },
  details: {
    alignItems: 'flex-start',
    marginTop: space(5),
    padding: space(4),
    gap: space(2),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  detail: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(22), color: colors.inkSoft },
  label: { fontFamily: fonts.bodySemi, color: colors.ink },
  shop: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space(2),
    minHeight: 48,
    marginTop: space(3),
  },
  pressed: { opacity: 0.7 },
  link: { fontFamily: fonts.bodyBold, fontSize: fs(15.5), color: colors.primary },
  foot: { flexDirection: 'row', gap: space(2) },
  sideButton: {
    minWidth: 52,
    minHeight: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.lg,
    borderWidth: 1.5,
    borderColor: colors.line,
  },
  ask: { flex: 1, paddingHorizontal: space(2) },
  askLabel: {
    fontFamily: fonts.bodyBold,
    fontSize: fs(15),
    lineHeight: fs(19),
    color: colors.primary,
    textAlign: 'center',
  },
  main: { flex: 1.5 },
});
