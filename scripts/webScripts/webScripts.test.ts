const { splitWebScripts } = jest.requireActual('./index');
const { loadSharedFirst } = jest.requireActual('./loadSharedFirst');

type Serialize = (...args: unknown[]) => Promise<{ artifacts: Artifact[] }>;

interface Artifact {
  filename: string;
  source: string;
  type: string;
  metadata: { isAsync: boolean; requires: string[]; modulePaths: string[] };
}

/** What each module imports; a star marks what it loads with `import()`. */
const MODULES: Record<string, string[]> = {
  entry: ['*home', '*rides', '*garage'],
  home: ['button'],
  rides: ['button', 'chart'],
  garage: ['button', 'chart', '*report'],
  button: [],
  chart: ['report'],
  report: [],
};
const files = Object.keys(MODULES);
const define = (file: string) => `__d(function(){/* ${file} */},${files.indexOf(file)},[]);`;

const graph = () => ({
  transformOptions: { platform: 'web', dev: false },
  dependencies: new Map(
    Object.entries(MODULES).map(([file, imports]) => {
      const dependencies = imports.map((name) => {
        const asyncType = name.startsWith('*') ? 'async' : null;
        return [name, { absolutePath: name.replace('*', ''), data: { data: { asyncType } } }];
      });
      const output = [{ data: { code: define(file) } }];
      return [
        file,
        { path: file, dependencies: new Map(dependencies as [string, object][]), output },
      ];
    }),
  ),
});

function script(name: string, modulePaths: string[], isAsync = false): Artifact {
  const filename = `_expo/static/js/web/${name}-0.js`;
  const requires = name.startsWith('__') ? [] : ['_expo/static/js/web/__common-0.js'];
  const source = modulePaths.map(define).join('\n');
  return { filename, source, type: 'js', metadata: { isAsync, requires, modulePaths } };
}

const built = () => [
  script('__expo-metro-runtime', []),
  script('__common', ['button', 'chart', 'report']),
  script('index', ['entry']),
  ...['home', 'rides', 'garage'].map((name) => script(name, [name], true)),
];

const build = (artifacts: Artifact[], limit = 5000) => {
  const split: Serialize = splitWebScripts(async () => ({ artifacts }), {
    firstScreens: ['home'],
    limit,
  });
  const options = { createModuleId: (file: string) => files.indexOf(file), projectRoot: '/' };
  return split('entry', [], graph(), options);
};

it('sends before the first screen only what it needs', async () => {
  const { artifacts } = await build(built());
  const first = artifacts.filter(({ metadata }) => !metadata.isAsync);
  const sent = first.map(({ source }) => source).join();
  expect(files.filter((file) => sent.includes(define(file)))).toEqual(['entry', 'home', 'button']);

  const names = artifacts.map(({ filename }) => filename);
  for (const { metadata } of artifacts)
    expect(names).toEqual(expect.arrayContaining(metadata.requires));
});

it('fails when too much loads first, or when the shared script is gone', async () => {
  await expect(build(built(), 100)).rejects.toThrow(/100 are allowed.*button/s);
  const others = built().filter(({ filename }) => !filename.includes('__common'));
  await expect(build(others)).rejects.toThrow('__common');
});

it("runs a screen's own script after the shared ones", async () => {
  const page = globalThis as unknown as Record<string, (address: string) => Promise<void>>;
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  loadSharedFirst(['a.js', 'b.js'], { 'rides.js': [0, 1] });
  const log: string[] = [];
  page.__loadBundleAsync = async (address) => {
    log.push(`ask ${address}`);
    await new Promise((resolve) => setTimeout(resolve));
    log.push(`run ${address}`);
  };
  await page.__loadBundleAsync('/web/rides.js');
  expect(log).toEqual([
    'ask /web/a.js',
    'ask /web/b.js',
    'run /web/a.js',
    'run /web/b.js',
    'ask /web/rides.js',
    'run /web/rides.js',
  ]);
});
