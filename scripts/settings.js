/** What a build compiles in. Where Expo runs, these include what the files below say. */
const readSettings = () =>
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
    .sort();

/** Where Expo looks for settings that no variable names. */
const settingsFiles = () =>
  /^(1|true)$/i.test(process.env.EXPO_NO_DOTENV)
    ? []
    : ['.env', '.env.local', '.env.production', '.env.production.local'];

/** For what has a backend of its own and must never reach that of real riders. */
function forgetSettings() {
  process.env.EXPO_NO_DOTENV = '1';
  for (const [name] of readSettings()) delete process.env[name];
}

module.exports = { forgetSettings, readSettings, settingsFiles };
