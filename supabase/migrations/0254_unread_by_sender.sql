-- Each new entry looks for the ones that it replaces. In a transaction of its own: inboxes take no
-- entries while the index is made, but open as ever.
create index social_notifications_unread on public.social_notifications (recipient_id, kind, actor_id)
  where read_at is null;
drop index public.social_notifications_recipient_id_idx;
