/* The service's common web script for shared pages. There is no phone app here: the last place that it was asked for stands on the page's root. */
window._ki = {
  async openAppUrl(target, params, attribution) {
    if (!attribution?.options.appKey) throw new Error('请先安装App')
    document.documentElement.dataset.openedApp = `${target}?${new URLSearchParams(params)}`
  },
}
