const MINUTE = 60
const HOUR = 3600

export function remainingTime(seconds: number): string {
  if (seconds < MINUTE) return `${seconds}秒`
  const rest = seconds % MINUTE
  const minutes = Math.floor((seconds % HOUR) / MINUTE)
  if (seconds < HOUR) return `${minutes}分${rest ? `${rest}秒` : ''}`
  return `${Math.floor(seconds / HOUR)}小时${minutes || rest ? `${minutes}分${rest}秒` : ''}`
}
