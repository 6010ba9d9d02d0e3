package app.velq.device

import android.app.Activity
import android.app.Application
import android.content.Context
import android.content.Intent
import android.os.Build
import android.os.Bundle
import com.facebook.react.ReactActivity
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package
import expo.modules.core.interfaces.ReactActivityLifecycleListener

/**
 * When Android has ended the app and brings it back, it hands over the link that once started it, days
 * later too. The rider has seen that page and must not land there each time. A link that brings the app
 * back comes separately, right after that, and nothing of React listens yet: it takes the old one's
 * place, where the app looks for the link that started it.
 */
class LinksPackage : Package {
  override fun createApplicationLifecycleListeners(
    context: Context
  ): List<ApplicationLifecycleListener> = listOf(LinksSetup())

  override fun createReactActivityLifecycleListeners(
    activityContext: Context
  ): List<ReactActivityLifecycleListener> = listOf(NewLinks(activityContext as Activity))
}

private class NewLinks(private val activity: Activity) : ReactActivityLifecycleListener {
  override fun onNewIntent(intent: Intent?): Boolean {
    activity.intent = intent
    return false
  }
}

private const val TASK = "task"

private class LinksSetup : ApplicationLifecycleListener {
  override fun onCreate(application: Application) {
    val isOld = Build.VERSION.SDK_INT < Build.VERSION_CODES.Q
    application.registerActivityLifecycleCallbacks(if (isOld) UsedLinksOfTask() else UsedLinks())
  }
}

private fun dropUsedLink(activity: Activity, isBack: Boolean) {
  if (activity !is ReactActivity) return
  val isFromHistory = activity.intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0
  if (isBack || isFromHistory) activity.intent.data = null
}

private open class UsedLinks : Application.ActivityLifecycleCallbacks {
  override fun onActivityPreCreated(activity: Activity, savedInstanceState: Bundle?) =
    dropUsedLink(activity, savedInstanceState != null)

  override fun onActivityCreated(activity: Activity, savedInstanceState: Bundle?) = Unit
  override fun onActivityStarted(activity: Activity) = Unit
  override fun onActivityResumed(activity: Activity) = Unit
  override fun onActivityPaused(activity: Activity) = Unit
  override fun onActivityStopped(activity: Activity) = Unit
  override fun onActivitySaveInstanceState(activity: Activity, outState: Bundle) = Unit
  override fun onActivityDestroyed(activity: Activity) = Unit
}

/**
 * Android 8 and 9 tell of an activity only when it has thrown its saved state away. What comes back
 * has the task that was there when the app went to the background.
 */
private class UsedLinksOfTask : UsedLinks() {
  override fun onActivityCreated(activity: Activity, savedInstanceState: Bundle?) =
    dropUsedLink(activity, memory(activity).getInt(TASK, -1) == activity.taskId)

  override fun onActivitySaveInstanceState(activity: Activity, outState: Bundle) {
    if (activity is ReactActivity) memory(activity).edit().putInt(TASK, activity.taskId).apply()
  }

  private fun memory(context: Context) =
    context.getSharedPreferences("velq-links", Context.MODE_PRIVATE)
}
