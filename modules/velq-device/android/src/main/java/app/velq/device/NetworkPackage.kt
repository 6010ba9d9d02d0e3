package app.velq.device

import android.app.Application
import android.content.Context
import com.facebook.react.modules.network.OkHttpClientProvider
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package
import java.util.concurrent.TimeUnit
import okhttp3.ConnectionPool

/** The answer may wait behind an upload: less would break uploads off on slow lines. */
private const val PING_SECONDS = 20L

/** One that nobody uses goes soon: its pings would keep the phone's radio awake. */
private const val IDLE_MINUTES = 1L

/**
 * All requests to the backend share one connection. When it dies without a word, in a forest or
 * between two masts, React Native's own client goes on using it for many minutes, and every request
 * runs out of time although the phone has a network again. Pings find out.
 */
class NetworkPackage : Package {
  override fun createApplicationLifecycleListeners(
    context: Context
  ): List<ApplicationLifecycleListener> = listOf(NetworkSetup())
}

private class NetworkSetup : ApplicationLifecycleListener {
  override fun onCreate(application: Application) {
    OkHttpClientProvider.setOkHttpClientFactory {
      OkHttpClientProvider.createClientBuilder()
        .pingInterval(PING_SECONDS, TimeUnit.SECONDS)
        .connectionPool(ConnectionPool(5, IDLE_MINUTES, TimeUnit.MINUTES))
        .build()
    }
  }
}
