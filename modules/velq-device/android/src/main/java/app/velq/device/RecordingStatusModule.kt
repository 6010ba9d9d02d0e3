package app.velq.device

import android.app.Notification
import android.app.NotificationChannel
import android.app.NotificationManager
import android.app.PendingIntent
import android.content.Context
import android.content.Intent
import android.text.format.DateUtils
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.util.Locale

private const val PAUSE_CHANNEL = "ride-pause"
private const val PAUSE_ID = 1

/**
 * Shows the ride outside of the app. While it records, the notification of the location service
 * carries its figures; in a pause that service may be off, so the pause has a notification of its own.
 */
class RecordingStatusModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

  private val notifications: NotificationManager
    get() = context.getSystemService(Context.NOTIFICATION_SERVICE) as NotificationManager

  override fun definition() = ModuleDefinition {
    Name("RecordingStatus")

    AsyncFunction("update") { _: String, isPaused: Boolean, elapsedSec: Double, distanceM: Double ->
      if (isPaused) {
        showPause(elapsedSec.toLong(), distanceM)
      } else {
        notifications.cancel(PAUSE_ID)
        showProgress(elapsedSec.toLong(), distanceM)
      }
    }

    AsyncFunction("stop") {
      notifications.cancel(PAUSE_ID)
    }
  }

  private fun showProgress(elapsedSec: Long, distanceM: Double) {
    val service = notifications.activeNotifications.firstOrNull {
      it.notification.flags and Notification.FLAG_FOREGROUND_SERVICE != 0
    } ?: return
    val notification = builder(service.notification.channelId)
      .setContentTitle("Запись заезда")
      .setContentText(kilometres(distanceM))
      // Counts on by itself between two updates.
      .setWhen(System.currentTimeMillis() - elapsedSec * 1000)
      .setShowWhen(true)
      .setUsesChronometer(true)
      .build()
    notifications.notify(service.tag, service.id, notification)
  }

  private fun showPause(elapsedSec: Long, distanceM: Double) {
    notifications.createNotificationChannel(
      NotificationChannel(PAUSE_CHANNEL, "Заезд на паузе", NotificationManager.IMPORTANCE_LOW)
    )
    val notification = builder(PAUSE_CHANNEL)
      .setContentTitle("Заезд на паузе")
      .setContentText("${kilometres(distanceM)} · ${DateUtils.formatElapsedTime(elapsedSec)}")
      .build()
    notifications.notify(PAUSE_ID, notification)
  }

  private fun builder(channel: String): Notification.Builder {
    val openApp = context.packageManager.getLaunchIntentForPackage(context.packageName)?.let {
      it.flags = Intent.FLAG_ACTIVITY_SINGLE_TOP
      PendingIntent.getActivity(context, 0, it, PendingIntent.FLAG_IMMUTABLE)
    }
    return Notification.Builder(context, channel)
      .setSmallIcon(R.drawable.notification_icon)
      .setColor(context.getColor(R.color.notification))
      .setCategory(Notification.CATEGORY_SERVICE)
      .setContentIntent(openApp)
      .setOngoing(true)
      .setOnlyAlertOnce(true)
  }

  private fun kilometres(distanceM: Double): String {
    return String.format(Locale("ru"), "%.1f км", distanceM / 1000)
  }
}
