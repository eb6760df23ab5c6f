/** Settings that differ between phone builds. All others are in app.json. */
module.exports = ({ config }) => {
  const { GOOGLE_SERVICES_FILE } = process.env;
  if (!GOOGLE_SERVICES_FILE) return config;
  return { ...config, android: { ...config.android, googleServicesFile: GOOGLE_SERVICES_FILE } };
};
