import { ClubEditor } from './ClubEditor';
import { ClubGate } from './ClubGate';

export function EditClub() {
  return <ClubGate title="Редактировать клуб" screen={ClubEditor} />;
}
