import * as app from '@/lib/config/settings';

import { createTokens, publicKey } from './auth/tokens';
import { DEMO_PHONE, DEVELOPMENT_SECRET, SUPPORT_EMAIL } from './settings';

test('an app without settings fits a backend without settings', async () => {
  expect({
    key: await publicKey(createTokens(DEVELOPMENT_SECRET)),
    demo: DEMO_PHONE,
    email: SUPPORT_EMAIL,
  }).toEqual({
    key: app.SUPABASE_ANON_KEY,
    demo: app.DEMO_PHONE,
    email: app.PUBLIC_DOCUMENTS.email,
  });
});
