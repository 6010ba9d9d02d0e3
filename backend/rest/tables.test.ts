import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
  maria = await backend.createRider('Мария');
  oleg = await backend.createRider('Олег');
});
afterAll(() => backend.close());

test('riders read and change their own profile, and nobody else’s', async () => {
  const own = await maria.client.from('profiles').select('id, name').single();
  expect(own.data).toEqual({ id: maria.id, name: 'Мария' });
  const other = await oleg.client
    .from('profiles')
    .update({ bio: 'чужое' })
    .eq('id', maria.id)
    .select();
  expect(other).toMatchObject({ data: [], error: null });
});
