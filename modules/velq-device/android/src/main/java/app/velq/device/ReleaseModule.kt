package app.velq.device

import android.app.ActivityManager
import android.content.Context
import android.content.pm.ApplicationInfo
import android.content.pm.PackageInfo
import android.os.BatteryManager
import android.os.Build
import android.os.PowerManager
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** The service of the location library that keeps GPS alive while a ride records. */
private const val RECORDING_SERVICE = "expo.modules.location.services.LocationTaskService"

private const val MAX_EXITS = 8

/** How this copy of the app was installed, and what may disturb a recording on this device. */
class ReleaseModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

  private val activityManager: ActivityManager
    get() = context.getSystemService(Context.ACTIVITY_SERVICE) as ActivityManager

  override fun definition() = ModuleDefinition {
    Name("VelqRelease")

    AsyncFunction("getInstallation") {
      val packageInfo = context.packageManager.getPackageInfo(context.packageName, 0)
      mapOf(
        "platform" to "android",
        "applicationId" to context.packageName,
        "version" to packageInfo.versionName,
        "build" to buildNumber(packageInfo),
        "debug" to (context.applicationInfo.flags and ApplicationInfo.FLAG_DEBUGGABLE != 0),
        "installer" to installer()
      )
    }

    AsyncFunction("getDiagnostics") { sinceMs: Double ->
      val power = context.getSystemService(Context.POWER_SERVICE) as PowerManager
      val battery = context.getSystemService(Context.BATTERY_SERVICE) as BatteryManager
      mapOf(
        "available" to true,
        "manufacturer" to Build.MANUFACTURER,
        "model" to Build.MODEL,
        "sdk" to Build.VERSION.SDK_INT,
        "batteryPercent" to battery.getIntProperty(BatteryManager.BATTERY_PROPERTY_CAPACITY),
        "powerSave" to power.isPowerSaveMode,
        "batteryOptimizationExempt" to power.isIgnoringBatteryOptimizations(context.packageName),
        "backgroundRestricted" to isBackgroundRestricted(),
        "recordingServiceRunning" to isRecordingServiceRunning(),
        "lowMemoryKillReportSupported" to isLowMemoryKillReportSupported(),
        "exits" to exitsSince(sinceMs.toLong())
      )
    }

    AsyncFunction("isRecordingServiceRunning") {
      isRecordingServiceRunning()
    }
  }

  private fun buildNumber(packageInfo: PackageInfo): String {
    if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.P) {
      return packageInfo.longVersionCode.toString()
    }
    @Suppress("DEPRECATION")
    return packageInfo.versionCode.toString()
  }

  private fun installer(): String? {
    val packages = context.packageManager
    if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.R) {
      return packages.getInstallSourceInfo(context.packageName).installingPackageName
    }
    @Suppress("DEPRECATION")
    return packages.getInstallerPackageName(context.packageName)
  }

  /** The list holds only the app's own services; the system marks those that are in the foreground. */
  private fun isRecordingServiceRunning(): Boolean {
    @Suppress("DEPRECATION")
    val services = activityManager.getRunningServices(Int.MAX_VALUE)
    return services.any { it.service.className == RECORDING_SERVICE && it.foreground }
  }

  private fun isBackgroundRestricted(): Boolean? {
    return if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.P) activityManager.isBackgroundRestricted else null
  }

  private fun isLowMemoryKillReportSupported(): Boolean? {
    return if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.R) ActivityManager.isLowMemoryKillReportSupported() else null
  }

  private fun exitsSince(sinceMs: Long): List<Map<String, Any>> {
    if (Build.VERSION.SDK_INT < Build.VERSION_CODES.R) {
      return emptyList()
    }
    return activityManager
      .getHistoricalProcessExitReasons(context.packageName, 0, MAX_EXITS)
      .filter { it.timestamp >= sinceMs }
      .map {
        mapOf(
          "timestamp" to it.timestamp,
          "reason" to it.reason,
          "status" to it.status,
          "importance" to it.importance,
          "pssKb" to it.pss,
          "rssKb" to it.rss
        )
      }
  }
}
