/** The emoji that every client offers, in the order in which they are shown. */
export const systemEmojiList: readonly string[] = `
  😄 😁 😆 😍 😘 😅 🤣 😂 🙂 🙃 😉 😊 😇 🤩 😚 😜 🤑 🤭 🤫 🤔 🤐 🤨 😑 😶
  😏 🙄 😬 🤤 😴 😷 🤕 🤢 🤮 🥵 🥶 😵 🥳 😎 🧐 ☹️ 😲 😳 🥺 😧 😢 😭 😱 😖
  😓 😤 😡 🤬 😈 💀 🤡 💯 💋 ❤️ 💔 👄 💩 👀 🔒 💥 💦 💣 🍭 🍺 🍻 🙏 💪 👈
  👉 ☝ 👆 👇 ✌ ✋ 👌 👍 👎 ✊ 👊 👏 🚫 🔞 0️⃣ 1️⃣ 2️⃣ 3️⃣ 4️⃣ 5️⃣ 6️⃣ 7️⃣ 8️⃣ 9️⃣
  🆙 🆕 🈲 🉑 🌈 ⬆️ ➡️ ⬇️ ⬅️ ⭕ ❌ ✅ ❎ ⚠️ 🙈 🙉 🙊 🧸 🐶 😾 🐴 🐮 🐷 🐽
  🐾 🐬 🐟 🐛 🌙 ⚡ 💥 🏆 🚑 🚀 🙅 🙆 🙋 💊 👅 👻 🍌 🌊
`
  .trim()
  .split(/\s+/)
