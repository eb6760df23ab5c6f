import { router } from 'expo-router';
import { memo } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';
import type { Product } from '@/features/shop';
import { Icon } from '@/foundation/ui/icons/Icon';
import { SwitchMark, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import type { productsTexts } from '@/i18n/screenTables/products';
import { table } from './parts';
import { type Pending, priceText, type RowChange } from './productEdits';

const LONGEST = 120;

interface ProductLineProps {
  product: Product;
  pending: Pending | undefined;
  change: RowChange | undefined;
  isTicked: boolean;
  texts: typeof productsTexts.en;
  edit: (product: Product, values: Pending) => void;
  toggle: (id: string) => void;
}

/** Table row of a product, with its name and price as text fields. */
export const ProductLine = memo(function ProductLine(props: ProductLineProps) {
  const { product, pending, change, isTicked, texts, edit, toggle } = props;
  const { lang } = useI18n();
  const { id } = product;
  const isHidden = pending?.hidden ?? product.hidden;
  const look = (isBad: boolean | undefined) => [table.field, !!change && styles.changed, isBad && styles.bad];
  return (
    <View style={[table.row, styles.row, isTicked && styles.ticked]}>
      <Tick label={product.name} isTicked={isTicked} onPress={() => toggle(id)} />
      <View style={COLUMNS.name}>
        <TextInput
          // The list recycles rows. Without the key, a focused field would edit the next product in the same row.
          key={id}
          aria-label={labelled(texts.name, product.name, lang)}
          aria-invalid={change?.badName}
          maxLength={LONGEST}
          value={pending?.name ?? product.name}
          onChangeText={(name) => edit(product, { name })}
          style={look(change?.badName)}
        />
        {change?.badName && <Text style={styles.error}>{texts.badName}</Text>}
      </View>
      <View style={COLUMNS.price}>
        <TextInput
          key={id}
          aria-label={labelled(texts.price, product.name, lang)}
          aria-invalid={change?.badPrice}
          inputMode="numeric"
          value={pending?.price ?? priceText(product)}
          onChangeText={(price) => edit(product, { price })}
          style={[look(change?.badPrice), styles.price]}
        />
        {change?.badPrice && <Text style={styles.error}>{texts.badPrice}</Text>}
      </View>
      <Tap
        role="switch"
        aria-checked={!isHidden}
        aria-label={labelled(texts.visible, product.name, lang)}
        onPress={() => edit(product, { hidden: !isHidden })}
        style={[COLUMNS.visible, styles.switch]}
      >
        <SwitchMark on={!isHidden} />
      </Tap>
      <Tap
        role="link"
        aria-label={labelled(texts.open, product.name, lang)}
        onPress={() => router.push({ pathname: '/business/product', params: { id, name: product.name } })}
        style={COLUMNS.open}
      >
        <Text style={styles.link}>{texts.open}</Text>
      </Tap>
    </View>
  );
});

interface TickProps {
  label: string;
  isTicked: boolean;
  onPress: () => void;
}

export const Tick = ({ label, isTicked, onPress }: TickProps) => (
  <Tap role="checkbox" aria-checked={isTicked} aria-label={label} hitSlop={8} onPress={onPress}>
    <View style={[styles.box, isTicked && styles.full]}>
      {isTicked && <Icon name="check" size={14} color={colors.white} strokeWidth={3} />}
    </View>
  </Tap>
);

export const COLUMNS = StyleSheet.create({
  name: { flex: 1, minWidth: 160 },
  price: { width: 150 },
  visible: { width: 84 },
  open: { width: 64 },
});

const styles = StyleSheet.create({
  row: { minHeight: 54, paddingVertical: space(1.5) },
  ticked: { backgroundColor: colors.tint },
  box: {
    width: 20,
    height: 20,
    borderRadius: 6,
    borderWidth: 1.5,
    borderColor: colors.muted,
    alignItems: 'center',
    justifyContent: 'center',
  },
  full: { borderColor: colors.primary, backgroundColor: colors.primary },
  changed: { borderColor: colors.gold, backgroundColor: colors.goldTint },
  bad: { borderColor: colors.danger, borderWidth: 2 },
  price: { textAlign: 'right' },
  error: { marginTop: 3, fontFamily: fonts.bodyMedium, fontSize: fs(12.5), color: colors.danger },
  switch: { alignItems: 'flex-start' },
  link: { fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.primary },
});
