/** Has the page stand still again and again, as it does while the machine has more to do. */
const later = setTimeout;
const now = performance.now.bind(performance);

function stumble() {
  const end = now() + (Math.random() < 0.2 ? 60 + Math.random() * 200 : Math.random() * 30);
  while (now() < end);
  later(stumble, 40 + Math.random() * 500);
}

later(stumble, 500);
