// What neither the welcome screen nor the list of chats needs. A wrong entry only makes the start slower, unless
// the first lines of `src/shell/entry.web.ts` need it: then no walk gets past the first screen.
const LATER = [
  /\/node_modules\/(react-native-(reanimated|worklets|svg|qrcode-svg)|expo-(image|video|clipboard))\//,
  /\/node_modules\/(libphonenumber-js|color(-convert|-name|-string)?|@shopify|@noble\/(curves|hashes)|@egjs|qrcode|semver|tslib)\//,
  /\/node_modules\/react-native-gesture-handler\//,
  /\/react-native-web\/dist\/.*\/(FlatList|SectionList|Virtualize\w+|FillRateHelper|ViewabilityHelper)\//,
  /\/src\/features\/chat\/(?!(index|loadAhead|register|slots)\.|notices\/)/,
  /\/src\/features\/people\/(PeoplePicker|infoParts|faces\/PhotoWindow)/,
  /\/src\/messaging\/room\/(room(Feeds|Live|Messages|Past|Sides)?|chatRoom|readMarks|sideRows|viewOnceFeed)\.ts$/,
  /\/src\/messages\/([A-Z]|\w+\/)/,
  /\/src\/i18n\/names\/countr/,
];

exports.comesLater = (file) => LATER.some((pattern) => pattern.test(file));
exports.FIRST_LATER_ID = 1_000_000;
