// One real backend in memory for the whole run. Its address reaches the tests through the environment.
const { spawn } = require('node:child_process');

module.exports = async () => {
  const { bundle } = await import('../../scripts/lib/tools.mjs');
  const [main] = await bundle(['backend/main.ts'], 'jest');
  const server = spawn(process.execPath, [main, '--memory', '--port', '0'], { stdio: ['ignore', 'pipe', 'inherit'] });
  process.env.RUZUVAVI_BACKEND = await new Promise((resolve, reject) => {
    let said = '';
    server.stdout.on('data', (text) => {
      said += text;
      const address = /https?:\/\/[\w.:[\]]+/.exec(said);
      if (address) resolve(address[0]);
    });
    server.on('exit', (code) => reject(new Error(`The backend ended with ${code}: ${said}`)));
  });
  globalThis.stopBackend = () => server.kill();
};
