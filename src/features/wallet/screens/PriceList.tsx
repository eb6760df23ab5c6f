import { Fragment } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { money } from '@/foundation/text/money';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Card, Row, Sep } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';

interface PriceListProps<T> {
  title: string;
  offers: readonly T[];
  /** The offer's name in the user's language. */
  nameOf?: (offer: T) => string;
  /** Further details of an offer, such as its validity. */
  detailOf?: (offer: T) => string;
  chosen: T | undefined;
  onChoose: (offer: T) => void;
}

/** Radio list of offers. A note says that the prices are examples. */
export function PriceList<T extends { name: string; price: number }>(props: PriceListProps<T>) {
  const { title, offers, nameOf = ({ name }) => name, detailOf, chosen, onChoose } = props;
  const { t, lang } = useI18n();
  return (
    <View role="radiogroup" aria-label={title}>
      <Text style={styles.title}>{title}</Text>
      <Text style={styles.note}>{t.examplePrices}</Text>
      <Card>
        {offers.map((offer, at) => {
          const checked = offer === chosen;
          return (
            <Fragment key={offer.name}>
              {at > 0 && <Sep inset={16} />}
              <Row
                title={nameOf(offer)}
                value={detailOf?.(offer)}
                checked={checked}
                onPress={() => onChoose(offer)}
                right={
                  <View style={styles.end}>
                    <Text style={styles.price}>{isolateNumber(money(offer.price, lang))}</Text>
                    <Icon
                      name={checked ? 'checkCircle' : 'circle'}
                      size={22}
                      color={checked ? colors.primary : colors.muted}
                    />
                  </View>
                }
              />
            </Fragment>
          );
        })}
      </Card>
    </View>
  );
}

const styles = StyleSheet.create({
  title: { fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.inkSoft },
  note: {
    marginTop: 2,
    marginBottom: space(2.5),
    fontFamily: fonts.body,
    fontSize: fs(13.5),
    lineHeight: fs(19),
    color: colors.muted,
  },
  end: { flexDirection: 'row', alignItems: 'center', gap: space(3) },
  price: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.inkSoft },
});
