import type { MessageAttachment } from '@/lib/messaging/messengerMessage';

import { PhotoAttachment } from './PhotoAttachment';
import { VideoAttachment } from './VideoAttachment';
import { VoiceAttachment } from './VoiceAttachment';

/** A photo, video or voice message that the server has. */
export function MediaMessage({ attachment }: { attachment: MessageAttachment }) {
  switch (attachment.kind) {
    case 'video':
      return <VideoAttachment key={attachment.id} attachment={attachment} />;
    case 'audio':
      return <VoiceAttachment attachment={attachment} />;
    default:
      return <PhotoAttachment attachment={attachment} />;
  }
}
